/*
 * Keeps timers in an unsorted list, each with an absolute due time on a clock that Update
 * advances. Update removes the due timers, runs them in order of due time and puts the repeated
 * ones back.
 */
#include "battle/view/session_scheduler.h"

#include <algorithm>

#include "engine/system/log.h"

namespace App::Vis {

void BattleSessionScheduler::Schedule(std::function<void()> action, float delayInSeconds, bool isRepeated) {
  int delay = int(delayInSeconds * 1000.0f);
  scheduledActions.push_back({std::move(action), battleSessionTime + delay, delay, isRepeated});
}

// Calls the actions that are due. If an action schedules others, they wait for the next update.
void BattleSessionScheduler::Update(int elapsedTimeMs) {
  battleSessionTime += elapsedTimeMs;
  if (elapsedTimeMs > 0) ElapsedTimeChanged(battleSessionTime);

  auto isLater = [this](const Timing& scheduled) { return scheduled.DueTime > battleSessionTime; };
  auto firstDue = std::stable_partition(scheduledActions.begin(), scheduledActions.end(), isLater);
  if (firstDue == scheduledActions.end()) return;
  // The due timers are moved out first, because an action may call Schedule, which can reallocate
  // scheduledActions.
  std::vector<Timing> dueActions(std::make_move_iterator(firstDue), std::make_move_iterator(scheduledActions.end()));
  scheduledActions.erase(firstDue, scheduledActions.end());
  std::ranges::stable_sort(dueActions, {}, &Timing::DueTime);
  for (Timing& scheduled : dueActions) {
    if (scheduled.Action) Engine::RunGuarded("a timer of the battle", scheduled.Action);
    // Counts from the planned time, so that repeated timers don't drift: one due at 1000 with a
    // delay of 1000 that runs at 1016 is next due at 2000.
    scheduled.DueTime += scheduled.Delay;
    if (scheduled.IsRepeated) scheduledActions.push_back(std::move(scheduled));
  }
}

}  // namespace App::Vis
