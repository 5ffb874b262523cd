#include "battle/view/session_scheduler.h"

#include <algorithm>

#include "engine/system/log.h"

namespace App::Vis {

void BattleSessionScheduler::Schedule(std::function<void()> action, float delayInSeconds, bool repeat) {
  int delay = int(delayInSeconds * 1000.0f);
  scheduledActions.push_back({std::move(action), battleSessionTime + delay, delay, repeat});
}

// Actions that are scheduled by other actions wait for the next update.
void BattleSessionScheduler::Update(int elapsedTimeMs) {
  battleSessionTime += elapsedTimeMs;
  if (elapsedTimeMs > 0) ElapsedTimeChanged(battleSessionTime);

  auto isLater = [this](const Timing& timing) { return timing.StartTime > battleSessionTime; };
  auto firstDue = std::stable_partition(scheduledActions.begin(), scheduledActions.end(), isLater);
  if (firstDue == scheduledActions.end()) return;
  std::vector<Timing> due(std::make_move_iterator(firstDue), std::make_move_iterator(scheduledActions.end()));
  scheduledActions.erase(firstDue, scheduledActions.end());
  std::ranges::stable_sort(due, {}, &Timing::StartTime);
  for (Timing& timing : due) {
    if (timing.Action) Engine::RunGuarded("a timer of the battle", timing.Action);
    timing.StartTime += timing.Delay;
    if (timing.Repeat) scheduledActions.push_back(std::move(timing));
  }
}

}  // namespace App::Vis
