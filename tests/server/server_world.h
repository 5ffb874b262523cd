#pragma once

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "running.h"
#include "server/game_server.h"

// Runs a game server in a temporary folder. Enter signs in the player of a device.
struct ServerWorld : testing::Test {
  Folder folder;
  Server::Settings settings;
  std::unique_ptr<Running<Server::GameServer>> server;

  explicit ServerWorld(const std::string& world = BINARY_DIR "/content/Data/gamedb.json")
      : settings{.Port = 0, .Data = folder.Path / "server.db", .World = world, .Tools = "on"} {
    Restart();
  }
  void Restart() {
    server.reset();
    server = std::make_unique<Running<Server::GameServer>>(settings);
    server->Start();
  }
  std::unique_ptr<Game> Enter(const char* device) {
    auto game = std::make_unique<Game>(folder.Path / device, server->Url());
    EXPECT_TRUE(game->SignIn());
    return game;
  }
};
