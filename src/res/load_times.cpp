#include "res/load_times.h"

#include <fmt/format.h>

#include <algorithm>

#include "res/resource_manager.h"

namespace Lib::Res {

LoadTimer::~LoadTimer() {
  if (!ResourceManager::ObjectLoadAction.HasListeners()) return;
  std::chrono::duration<float> took = std::chrono::steady_clock::now() - startTime;
  ResourceManager::ObjectLoadAction({std::string(id), type, took.count()});
}

void ResourceLoadObserver::OnObserve(const LoadObjectDetail& load) {
  std::vector<LoadObjectDetail>* loads = infos.Find(load.Id);
  (loads ? *loads : infos.Set(load.Id, {})).push_back(load);
}

std::string ResourceLoadObserver::Print(float atLeast) const {
  std::vector<std::pair<float, std::string>> lines;
  for (const auto& [name, loads] : infos) {
    std::string line = "LTime " + name + ":";
    for (const LoadObjectDetail& load : loads) line += fmt::format("{} D:{:.4f}sec|", NameOf(load.Type), load.Time);
    float longest = std::ranges::max(loads, {}, &LoadObjectDetail::Time).Time;
    if (longest >= atLeast) lines.emplace_back(longest, line + "\n");
  }
  std::ranges::stable_sort(lines, std::greater(), &std::pair<float, std::string>::first);
  std::string all;
  for (const auto& [time, line] : lines) all += line;
  return all;
}

}  // namespace Lib::Res
