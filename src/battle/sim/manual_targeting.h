#pragma once

#include <deque>

#include "base/event.h"

namespace App::Battle {

class BattleUiButtonModel;

// Spells and placed units that were pressed and wait for a position. The player's positions go to them in turn, after
// the next step.
class ManualTargetingTracker {
public:
  void Register(BattleUiButtonModel& button);
  bool IsWaiting(const BattleUiButtonModel& button) const;
  bool NeedsAim() const {
    return !waiting.empty() && pickedPositions.empty() && !cancelling;
  }  // Else the next step ends it.
  const BattleUiButtonModel* Next() const { return waiting.empty() ? nullptr : waiting.front(); }
  void SelectedPos(float pos) { pickedPositions.push_back(pos); }
  void Cancel() { cancelling = true; }  // All that wait, and the positions picked in the same step.
  void ClearQueue();                    // At once, and nobody hears of it.
  void Update();

  Event<int> OnManualTargettingEffectStarted;  // Something waits again.
  Event<int> OnManualTargettingTriggered;
  Event<> OnManualTargettingEffectStopped;  // Nothing does any more.

private:
  std::deque<BattleUiButtonModel*> waiting;
  std::deque<float> pickedPositions;
  bool cancelling = false;
};

}  // namespace App::Battle
