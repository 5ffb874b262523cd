#pragma once

#include <deque>

#include "base/event.h"

namespace App::Battle {

class BattleUiButtonModel;

// Manages spells, skills and placed units that were used and wait for a position. The positions that the player picks
// are assigned to them in order, at the latest after the next simulation step.
class ManualTargetingTracker {
public:
  void Register(BattleUiButtonModel& button);
  bool IsWaiting(const BattleUiButtonModel& button) const;
  // Returns true if the player still has to pick a position for a card.
  bool NeedsAim() const { return !waitingButtons.empty() && pickedPositions.empty() && !shouldCancel; }
  const BattleUiButtonModel* Next() const { return waitingButtons.empty() ? nullptr : waitingButtons.front(); }
  void SelectedPos(float pos) { pickedPositions.push_back(pos); }
  void Cancel() { shouldCancel = true; }  // The next Update removes all waiting cards and picked positions.
  void ClearQueue();                      // Clears everything at once, without raising events.
  void Update();

  // Raised when a button starts to wait and no other one does. The argument is its entity ID.
  Event<int> OnManualTargettingEffectStarted;
  Event<int> OnManualTargettingTriggered;
  Event<> OnManualTargettingEffectStopped;  // Raised when no button waits any more.

private:
  std::deque<BattleUiButtonModel*> waitingButtons;
  std::deque<float> pickedPositions;
  bool shouldCancel = false;
};

}  // namespace App::Battle
