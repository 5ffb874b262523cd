#pragma once

#include <map>
#include <string>

#include "res/object_pool.h"

namespace App {

// Helps to find leaks: counts copies of templates, pooled objects and event handlers whenever the player comes to the
// lobby. The numbers should be the same each time, so it logs what has grown.
class LeakDetector : public Tracked {
public:
  explicit LeakDetector(Ref<Lib::Res::ObjectPool> pools);
  // Compares with the previous call. Returns a text such as "Prefabs/Card 8 -> 16", or "" if nothing has grown.
  std::string FindGrowth();

private:
  void OnSceneLoaded(const std::string& scene);
  Ref<Lib::Res::ObjectPool> pools;
  std::map<std::string, int> lastCounts;
  int lastHandlers = 0;
};

}  // namespace App
