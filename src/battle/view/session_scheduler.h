#pragma once

#include <functional>
#include <vector>

#include "base/event.h"

namespace App::Vis {

// Timers that run on battle time: they stop while the battle is paused, and slow down when it does.
class BattleSessionScheduler {
public:
  Event<int /*battle time in milliseconds*/> ElapsedTimeChanged;
  int BattleElapsedTime() const { return battleSessionTime; }

  // Calls `action` after the delay. If `isRepeated` is true, keeps calling it at that interval, but at most once per
  // update.
  void Schedule(std::function<void()> action, float delayInSeconds, bool isRepeated = false);
  void Update(int elapsedTimeMs);

private:
  struct Timing {
    std::function<void()> Action;
    int DueTime = 0;
    int Delay = 0;
    bool IsRepeated = false;
  };
  std::vector<Timing> scheduledActions;
  int battleSessionTime = 0;
};

}  // namespace App::Vis
