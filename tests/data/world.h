#pragma once

#include <fstream>
#include <memory>
#include <sstream>

#include "data/data.h"

inline std::string FileText(const std::string& name) {
  std::ifstream file(SOURCE_DIR "/tests/data/" + name, std::ios::binary);
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

// The small world of world.json, with `changes` laid over it.
inline std::unique_ptr<const App::Db::Data> MakeWorld(const char* changes = "{}") {
  Json world = Json::Parse(FileText("world.json"));
  world.Merge(Json::Parse(changes));
  return App::Db::JSONDataFactory().Create(world.Write());
}
