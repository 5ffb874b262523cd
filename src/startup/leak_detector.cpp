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
  if (std::string grown = FindGrowth(); !grown.empty()) {
    Engine::Log(Engine::Severity::Log, "More than on the last visit to the lobby: " + grown);
  }
}

std::string LeakDetector::FindGrowth() {
  std::map<std::string, int> counts = Engine::World::Current().Templates.LiveCopies();
  if (pools) {
    for (const auto& pool : pools->Stats()) counts["the pool of " + pool.Name] = pool.Total;
  }

  std::string grown;
  for (const auto& [name, count] : counts) {
    auto last = lastCounts.find(name);
    int lastCount = last == lastCounts.end() ? 0 : last->second;
    if (!lastCounts.empty() && count > lastCount)
      grown += fmt::format("{}{} {} -> {}", grown.empty() ? "" : ", ", name, lastCount, count);
  }
  // New objects also add handlers, so their number only means something if there are no new objects.
  if (!lastCounts.empty() && grown.empty() && HandlerCounter::Count > lastHandlers)
    grown = fmt::format("handlers of events {} -> {}", lastHandlers, HandlerCounter::Count.load());
  lastHandlers = HandlerCounter::Count;
  lastCounts = std::move(counts);
  return grown;
}

}  // namespace App
