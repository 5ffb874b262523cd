#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/core/register.h"
#include "engine/core/world.h"

// Provides a World whose frames the test runs. Note records what has happened, and Notes returns it.
struct WorldTest : testing::Test {
  WorldTest() {
    Engine::RegisterCore(world.Classes);
    notes.clear();
  }
  void Frames(int count, double step = 0.1) {
    for (int i = 0; i < count; i++) world.RunFrame(step);
  }
  static std::string Notes() { return std::exchange(notes, ""); }
  static void Note(const std::string& what) { notes += (notes.empty() ? "" : " ") + what; }

  Engine::World world;
  static inline std::string notes;
};
