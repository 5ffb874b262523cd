#pragma once

#include <deque>
#include <span>
#include <vector>

#include "base/event.h"

namespace App::Battle {

class BattleUiButtonModel;

// With random decks a summoner plays from a hand of four cards. A played one goes to the back of the queue, and the
// queue's first takes its place.
class CardButtonSwitcher {
public:
  explicit CardButtonSwitcher(std::span<BattleUiButtonModel* const> buttons);

  bool IsVisible(int buttonEntity) const;
  BattleUiButtonModel* Queued() const { return pending.empty() ? nullptr : pending.front(); }  // The next to come in.
  void UseUp(BattleUiButtonModel& card);
  void TrimForAI();  // An AI plays from a smaller hand unless its deck is full.

  const std::vector<BattleUiButtonModel*>& Visible() const { return visible; }
  Event<BattleUiButtonModel*, BattleUiButtonModel*> OnNewPreview;  // The next to come in, the one that was used.

private:
  std::vector<BattleUiButtonModel*> visible;
  std::deque<BattleUiButtonModel*> pending;
};

}  // namespace App::Battle
