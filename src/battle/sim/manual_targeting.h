#pragma once

#include <deque>

#include "base/event.h"

namespace App::Battle {

class BattleUiButtonModel;

// A queue of cards that have been used but still have to be aimed: spells, skills and units that the player places.
// Positions picked by the player are assigned to the waiting cards in order, at the latest after the next simulation
// step.
class ManualTargetingTracker {
public:
  void Register(BattleUiButtonModel& button);
  bool IsWaiting(const BattleUiButtonModel& button) const;
  // Returns true if the player still has to pick a position for a card.
  bool NeedsAim() const { return !waitingButtons.empty() && pickedPositions.empty() && !shouldCancel; }
  const BattleUiButtonModel* Next() const { return waitingButtons.empty() ? nullptr : waitingButtons.front(); }
  void SelectedPos(float pos) { pickedPositions.push_back(pos); }
  void Cancel() { shouldCancel = true; }  // The next Update removes all waiting cards and picked positions.
  void ClearQueue();                      // Clears everything immediately, without raising events.
  void Update();

  // Raised when a button starts waiting for a position and no others are waiting. The argument is its entity ID.
  Event<int> OnManualTargettingEffectStarted;
  Event<int> OnManualTargettingTriggered;
  Event<> OnManualTargettingEffectStopped;  // Raised when no button is waiting any more.

private:
  std::deque<BattleUiButtonModel*> waitingButtons;
  std::deque<float> pickedPositions;
  bool shouldCancel = false;
};

}  // namespace App::Battle
