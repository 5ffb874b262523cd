#pragma once

#include <map>
#include <string>

#include "res/object_pool.h"

namespace App {

// Counts what lives whenever the player comes to the lobby: copies of templates, pooled ones, handlers of events. It
// should be the same each time. What has grown may be a leak, and is logged.
class LeakDetector : public Tracked {
public:
  explicit LeakDetector(Ref<Lib::Res::ObjectPool> pools);
  std::string FindGrowth();  // With the last time: "Prefabs/Card 8 -> 16", or "".

private:
  void OnSceneLoaded(const std::string& scene);
  Ref<Lib::Res::ObjectPool> pools;
  std::map<std::string, int> lastCounts;
  int lastHandlers = 0;
};

}  // namespace App
