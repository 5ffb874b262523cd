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
  std::string Id;  // The resource's path or, for Instantiate, the template's name.
  LoadType Type = LoadType::PrefabLoad;
  float Time = 0;  // Duration in seconds.
};

// A scoped timer: measures the time until it is destroyed, and reports it through ResourceManager::ObjectLoadAction.
class LoadTimer {
public:
  LoadTimer(std::string_view id, LoadType type) : id(id), type(type) {}
  ~LoadTimer();

private:
  std::string_view id;
  LoadType type;
  std::chrono::steady_clock::time_point startTime = std::chrono::steady_clock::now();
};

// Collects the load times from ResourceManager::ObjectLoadAction, to find out which resources slow down the game.
class ResourceLoadObserver {
public:
  void OnObserve(const LoadObjectDetail& load);
  // Returns a line for each resource that took at least `minDuration` seconds to load, slowest first.
  std::string Print(float minDuration = 0) const;

private:
  Lib::DbDictionary<std::string, std::vector<LoadObjectDetail>> infos;
};

}  // namespace Lib::Res
