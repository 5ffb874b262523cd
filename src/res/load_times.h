#pragma once

#include <chrono>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "base/fields.h"

namespace Lib::Res {

enum class LoadType { Instantiate, PrefabLoad, PrefabLoadAsync };
ENUM_NAMES(LoadType, Instantiate, PrefabLoad, PrefabLoadAsync)

struct LoadObjectDetail {
  std::string Id;  // Its path; a template's name when it was copied.
  LoadType Type = LoadType::PrefabLoad;
  float Time = 0;  // How many seconds it took.
};

// Tells ResourceManager::ObjectLoadAction how long it lived.
class LoadTimer {
public:
  LoadTimer(std::string_view id, LoadType type) : id(id), type(type) {}
  ~LoadTimer();

private:
  std::string_view id;
  LoadType type;
  std::chrono::steady_clock::time_point startTime = std::chrono::steady_clock::now();
};

// Gathers how long the game's things took to load and to make, for whoever looks for what holds it up.
class ResourceLoadObserver {
public:
  void OnObserve(const LoadObjectDetail& load);
  std::string Print(float atLeast = 0) const;  // A line for each thing that took so many seconds, the slowest first.

private:
  Lib::DbDictionary<std::string, std::vector<LoadObjectDetail>> infos;
};

}  // namespace Lib::Res
