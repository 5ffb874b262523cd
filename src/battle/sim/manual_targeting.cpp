/*
 * Pairs picked positions with waiting buttons in order of arrival, but only inside Update; the
 * queue holds plain pointers, so a button must outlive its wait.
 */
#include "battle/sim/manual_targeting.h"

#include <algorithm>
#include <utility>

#include "battle/sim/battle_ui_model.h"

namespace App::Battle {

void ManualTargetingTracker::Register(BattleUiButtonModel& button) {
  if (waitingButtons.empty()) OnManualTargettingEffectStarted(button.Entity);
  waitingButtons.push_back(&button);
}

bool ManualTargetingTracker::IsWaiting(const BattleUiButtonModel& button) const {
  return std::ranges::find(waitingButtons, &button) != waitingButtons.end();
}

void ManualTargetingTracker::ClearQueue() {
  waitingButtons.clear();
  pickedPositions.clear();
}

void ManualTargetingTracker::Update() {
  // Resets the request even if nothing is waiting, so that it can't cancel a card registered
  // later.
  bool wasCancelled = std::exchange(shouldCancel, false);
  if (wasCancelled && !waitingButtons.empty()) {
    ClearQueue();
    OnManualTargettingEffectStopped();
  }
  while (!pickedPositions.empty()) {
    float pos = pickedPositions.front();
    pickedPositions.pop_front();
    // Drops surplus picks so they can't aim a later card: with two buttons and three picks, the
    // third is discarded.
    if (waitingButtons.empty()) continue;
    BattleUiButtonModel& button = *waitingButtons.front();
    waitingButtons.pop_front();
    if (waitingButtons.empty()) OnManualTargettingEffectStopped();
    button.InternalUse(pos);
    OnManualTargettingTriggered(button.Entity);
  }
}

}  // namespace App::Battle
