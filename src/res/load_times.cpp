/*
 * Turns timed loads into a text report. LoadTimer's destructor publishes the elapsed time through
 * an event, OnObserve files each record it receives under its Id, and Print writes a line per Id,
 * ordered by the longest load.
 */
#include "res/load_times.h"

#include <fmt/format.h>

#include <algorithm>

#include "res/resource_manager.h"

namespace Lib::Res {

LoadTimer::~LoadTimer() {
  if (!ResourceManager::ObjectLoadAction.HasListeners()) return;
  std::chrono::duration<float> duration = std::chrono::steady_clock::now() - startTime;
  ResourceManager::ObjectLoadAction({std::string(id), type, duration.count()});
}

void ResourceLoadObserver::OnObserve(const LoadObjectDetail& load) {
  std::vector<LoadObjectDetail>* loads = infos.Find(load.Id);
  if (!loads) loads = &infos.Set(load.Id, {});
  loads->push_back(load);
}

std::string ResourceLoadObserver::Print(float minDuration) const {
  std::vector<std::pair<float, std::string>> lines;
  for (const auto& [name, loads] : infos) {
    std::string line = "LTime " + name + ":";
    for (const LoadObjectDetail& load : loads) line += fmt::format("{} D:{:.4f}sec|", NameOf(load.Type), load.Time);
    // `max` needs a non-empty range. OnObserve keeps this rule by adding a record right after it
    // creates a list.
    float longestTime = std::ranges::max(loads, {}, &LoadObjectDetail::Time).Time;
    if (longestTime >= minDuration) lines.emplace_back(longestTime, line + "\n");
  }
  std::ranges::stable_sort(lines, std::greater(), &std::pair<float, std::string>::first);
  std::string report;
  for (const auto& [time, line] : lines) report += line;
  return report;
}

}  // namespace Lib::Res
