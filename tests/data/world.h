#pragma once

#include <memory>

#include "base/files.h"
#include "data/data.h"

inline std::string FileText(const std::string& name) { return IOUtils::LoadText(SOURCE_DIR "/tests/data/" + name); }

// Returns the small game database of world.json, merged with `changes`.
inline std::unique_ptr<const App::Db::Data> MakeWorld(const char* changes = "{}") {
  Json world = Json::Parse(FileText("world.json"));
  world.Merge(Json::Parse(changes));
  return App::Db::JSONDataFactory().Create(world.Write());
}
