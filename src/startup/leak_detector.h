#pragma once

#include <map>
#include <string>

#include "res/object_pool.h"

namespace App {

// Helps find leaks: counts template instances, pooled objects and event handlers each time the player enters the lobby,
// and logs any counts that have grown.
class LeakDetector : public Tracked {
public:
  explicit LeakDetector(Ref<Lib::Res::ObjectPool> pools);
  // Returns the counts that have grown since the previous call, such as "Prefabs/Card 8 -> 16", or "" if none have.
  std::string FindGrowth();

private:
  void OnSceneLoaded(const std::string& scene);
  Ref<Lib::Res::ObjectPool> pools;
  std::map<std::string, int> lastCounts;
  int lastHandlerCount = 0;
};

}  // namespace App
