/*
 * Sets up a small engine world for a test, with an HTTP client, a data folder in the temporary
 * directory and a resource manager that uses both. Tests make prefabs from JSON text and move time
 * by running frames. Network responses are handled within these frames, so a test that waits for a
 * server has to keep running them.
 */
#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "engine/core/register.h"
#include "engine/core/world.h"
#include "engine/sound/register.h"
#include "engine/system/data_folder.h"
#include "engine/system/http.h"
#include "res/register.h"
#include "res/resource_manager.h"

// Provides a world with only the game's resources. Each test has an empty data folder.
struct ResourceTest : testing::Test {
  ResourceTest() {
    // An earlier process with the same ID may have ended before its destructor could remove the
    // folder.
    std::filesystem::remove_all(folder);
    Engine::RegisterCore(world.Classes);
    Engine::RegisterSound(world);
    Lib::Res::RegisterResources(world);
    world.UpdateNetwork.Add([this] { http.Update(); });
    world.Assets.AddFolder(SOURCE_DIR "/content");
    res = Lib::Res::ResourceManager::CreateInstance(http, data);
  }
  ~ResourceTest() { std::filesystem::remove_all(folder); }

  void Frames(int count, double step = 0.1) {
    for (int i = 0; i < count; i++) world.RunFrame(step);
  }
  template <class Test>
  void WaitFor(const Test& test) {  // Waits for a web server, and gives up after five seconds or more.
    for (int i = 0; i < 5000 && !test(); i++) {
      usleep(1000);
      Frames(1, 0.001);
    }
    EXPECT_TRUE(test());
  }
  Ref<Engine::Object> Template(std::string name, std::string text = R"({"PoolableGameObject": {}})") {
    world.Assets.AddText("Prefabs/" + name + ".json", std::move(text));
    return world.Templates.Load("Prefabs/" + name);
  }

  // Declared before data, which is built from it. The process ID keeps tests that run in parallel
  // apart.
  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / ("res_test_" + std::to_string(getpid()));
  Engine::World world;
  Engine::HttpClient http;
  Engine::DataFolder data{folder};
  Ref<Lib::Res::ResourceManager> res;
};
