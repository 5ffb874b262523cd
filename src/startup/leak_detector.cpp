#include "startup/leak_detector.h"

#include <fmt/format.h>

#include "engine/core/world.h"
#include "ui/kv_ui_config.h"

namespace App {

LeakDetector::LeakDetector(Ref<Lib::Res::ObjectPool> pools) : pools(pools) {
  Engine::World::Current().SceneLoaded.Add<&LeakDetector::OnSceneLoaded>(this);
}

void LeakDetector::OnSceneLoaded(const std::string& scene) {
  if (scene != Ui::KvUiConfig::Scene::Map) return;
  if (std::string growth = FindGrowth(); !growth.empty()) {
    Engine::Log(Engine::Severity::Log, "More than on the last visit to the lobby: " + growth);
  }
}

std::string LeakDetector::FindGrowth() {
  std::map<std::string, int> counts = Engine::World::Current().Templates.LiveCopies();
  if (pools) {
    for (const auto& pool : pools->Stats()) counts["the pool of " + pool.Name] = pool.Total;
  }

  bool isFirstVisit = lastCounts.empty();  // There is nothing to compare with yet.
  std::string growth;
  for (const auto& [name, count] : counts) {
    auto lastEntry = lastCounts.find(name);
    int lastCount = lastEntry == lastCounts.end() ? 0 : lastEntry->second;
    if (!isFirstVisit && count > lastCount)
      growth += fmt::format("{}{} {} -> {}", growth.empty() ? "" : ", ", name, lastCount, count);
  }
  // New objects also add handlers, so the number of handlers only indicates a leak if there are no new objects.
  if (!isFirstVisit && growth.empty() && HandlerCounter::Count > lastHandlerCount)
    growth = fmt::format("handlers of events {} -> {}", lastHandlerCount, HandlerCounter::Count.load());
  lastHandlerCount = HandlerCounter::Count;
  lastCounts = std::move(counts);
  return growth;
}

}  // namespace App
