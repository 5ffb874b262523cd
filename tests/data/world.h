#pragma once

#include <fstream>
#include <memory>
#include <sstream>

#include "data/data.h"

// The small world of tests/data/world.json, with `changes` laid over it.
inline std::string WorldText() {
  std::ifstream file(SOURCE_DIR "/tests/data/world.json", std::ios::binary);
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

inline std::unique_ptr<const App::Db::Data> MakeWorld(const char* changes = "{}") {
  Json world = Json::Parse(WorldText());
  world.Merge(Json::Parse(changes));
  return App::Db::JSONDataFactory().Create(world.Write());
}
