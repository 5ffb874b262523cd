#pragma once

#include <deque>
#include <span>
#include <vector>

#include "base/event.h"

namespace App::Battle {

class BattleUiButtonModel;

// The hand of four cards that a summoner can play in a battle with random decks. The other cards wait in a queue. A
// played card goes to the end of the queue, and the first card in the queue takes its slot.
class CardButtonSwitcher {
public:
  explicit CardButtonSwitcher(std::span<BattleUiButtonModel* const> buttons);

  bool IsVisible(int buttonEntity) const;
  // Returns the next card to enter the hand, or null if the queue is empty.
  BattleUiButtonModel* Queued() const { return queue.empty() ? nullptr : queue.front(); }
  void UseUp(BattleUiButtonModel& card);
  void TrimForAI();  // Gives an AI a smaller hand, unless its deck is full.

  const std::vector<BattleUiButtonModel*>& Visible() const { return hand; }
  // The arguments are the next card to enter the hand, and the card that was used.
  Event<BattleUiButtonModel*, BattleUiButtonModel*> OnNewPreview;

private:
  std::vector<BattleUiButtonModel*> hand;
  std::deque<BattleUiButtonModel*> queue;
};

}  // namespace App::Battle
