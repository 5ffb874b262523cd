#include "battle/sim/card_hand.h"

#include <algorithm>

#include "battle/sim/battle_ui_model.h"

namespace App::Battle {

namespace {
constexpr size_t HandSize = 4;
}

CardButtonSwitcher::CardButtonSwitcher(std::span<BattleUiButtonModel* const> buttons) {
  auto handButtons = buttons.first(std::min(buttons.size(), HandSize));
  hand.assign(handButtons.begin(), handButtons.end());
  queue.assign(handButtons.end(), buttons.end());
}

bool CardButtonSwitcher::IsVisible(int buttonEntity) const {
  return std::ranges::find(hand, buttonEntity, &BattleUiButtonModel::Entity) != hand.end();
}

void CardButtonSwitcher::UseUp(BattleUiButtonModel& card) {
  auto slot = std::ranges::find(hand, &card);
  // AIs call this function as soon as they play a card. It is called again when the card takes effect, but by then the
  // card has already left the hand.
  if (queue.empty() || slot == hand.end()) return;
  queue.push_back(&card);
  *slot = queue.front();
  queue.pop_front();
  OnNewPreview(queue.front(), &card);
}

void CardButtonSwitcher::TrimForAI() {
  // With a small deck, the AI could otherwise play nearly all of its cards at any time. Leaves 4 cards in the hand with
  // a deck of 8, 3 with a deck of 6 or 7, and 2 with a smaller one. The other cards are moved to the queue.
  size_t newHandSize = std::min(hand.size(), queue.size() / 2 + 2);
  queue.insert(queue.end(), hand.begin() + std::ptrdiff_t(newHandSize), hand.end());
  hand.resize(newHandSize);
}

}  // namespace App::Battle
