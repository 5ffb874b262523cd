/*
 * Each time the map scene loads, counts live template copies and pooled objects and logs what has
 * grown since the previous load, which can hint at objects that are never released. The first load
 * only records numbers to compare with.
 */
#include "root/census.h"

#include <fmt/format.h>

#include "engine/core/world.h"
#include "ui/kv_ui_config.h"

namespace App {

Census::Census(Ref<Lib::Res::ObjectPool> pools) : pools(pools) {
  Engine::World::Current().SceneLoaded.Add<&Census::OnSceneLoaded>(this);
}

void Census::OnSceneLoaded(const std::string& scene) {
  if (scene != Ui::KvUiConfig::Scene::Map) return;
  if (std::string grown = Compare(); !grown.empty()) {
    Engine::Log(Engine::Severity::Log, "More than on the last visit to the lobby: " + grown);
  }
}

std::string Census::Compare() {
  std::map<std::string, int> now = Engine::World::Current().Templates.LiveCopies();
  if (pools) {
    for (const auto& pool : pools->Stats()) now["the pool of " + pool.Name] = pool.Total;
  }

  std::string grown;
  for (const auto& [what, count] : now) {
    auto before = last.find(what);
    // A name missing from the last count was 0 then, so a new kind is reported too, as in "Coin 0
    // -> 3".
    int was = before == last.end() ? 0 : before->second;
    if (!last.empty() && count > was)
      grown += fmt::format("{}{} {} -> {}", grown.empty() ? "" : ", ", what, was, count);
  }
  // Whoever has come also listens, so more handlers tell something only when nobody has.
  if (!last.empty() && grown.empty() && Listening::Count > lastHandlers)
    grown = fmt::format("handlers of events {} -> {}", lastHandlers, Listening::Count.load());
  // Replaced even after growth was found, so each report compares with the visit just before it.
  lastHandlers = Listening::Count;
  last = std::move(now);
  return grown;
}

}  // namespace App
