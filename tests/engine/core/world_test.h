#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/core/register.h"
#include "engine/core/world.h"

// A World whose frames the test runs, and a list of notes about what has happened.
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
