/*
 * Prepares a world for tests: registers the core, draw, motion and figure modules, then adds the
 * content folders of the source and build trees, so that templates can be loaded by path.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/core/register.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "engine/draw/register.h"
#include "figure/register.h"
#include "motion/register.h"

// A world with the bodies from the game's content.
struct FigureWorld : testing::Test {
  FigureWorld() {
    Engine::RegisterCore(world.Classes);
    Engine::RegisterDraw(world);
    App::RegisterMotion(world);
    App::RegisterFigure(world);
    world.Assets.AddFolder(SOURCE_DIR "/content");
    world.Assets.AddFolder(BINARY_DIR "/content");
  }
  Engine::World world;
};
