#include "battle/sim/manual_targeting.h"

#include <algorithm>
#include <utility>

#include "battle/sim/battle_ui_model.h"

namespace App::Battle {

void ManualTargetingTracker::Register(BattleUiButtonModel& button) {
  if (waiting.empty()) OnManualTargettingEffectStarted(button.Entity);
  waiting.push_back(&button);
}

bool ManualTargetingTracker::IsWaiting(const BattleUiButtonModel& button) const {
  return std::ranges::find(waiting, &button) != waiting.end();
}

void ManualTargetingTracker::ClearQueue() {
  waiting.clear();
  pickedPositions.clear();
}

void ManualTargetingTracker::Update() {
  if (std::exchange(cancelling, false) && !waiting.empty()) {
    ClearQueue();
    OnManualTargettingEffectStopped();
  }
  while (!pickedPositions.empty()) {
    float pos = pickedPositions.front();
    pickedPositions.pop_front();
    if (waiting.empty()) continue;
    BattleUiButtonModel& button = *waiting.front();
    waiting.pop_front();
    if (waiting.empty()) OnManualTargettingEffectStopped();
    button.InternalUse(pos);
    OnManualTargettingTriggered(button.Entity);
  }
}

}  // namespace App::Battle
