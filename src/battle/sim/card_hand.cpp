#include "battle/sim/card_hand.h"

#include <algorithm>

#include "battle/sim/battle_ui_model.h"

namespace App::Battle {

namespace {
constexpr size_t HandSize = 4;
}

CardButtonSwitcher::CardButtonSwitcher(std::span<BattleUiButtonModel* const> buttons) {
  auto inHand = buttons.first(std::min(buttons.size(), HandSize));
  visible.assign(inHand.begin(), inHand.end());
  pending.assign(inHand.end(), buttons.end());
}

bool CardButtonSwitcher::IsVisible(int buttonEntity) const {
  return std::ranges::find(visible, buttonEntity, &BattleUiButtonModel::Entity) != visible.end();
}

void CardButtonSwitcher::UseUp(BattleUiButtonModel& card) {
  auto slot = std::ranges::find(visible, &card);
  if (pending.empty() || slot == visible.end()) return;
  pending.push_back(&card);
  *slot = pending.front();
  pending.pop_front();
  OnNewPreview(pending.front(), &card);
}

void CardButtonSwitcher::TrimForAI() {
  size_t handSize = std::min(visible.size(), pending.size() / 2 + 2);
  pending.insert(pending.end(), visible.begin() + std::ptrdiff_t(handSize), visible.end());
  visible.resize(handSize);
}

}  // namespace App::Battle
