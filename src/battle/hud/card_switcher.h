#pragma once

#include <deque>
#include <vector>

#include "battle/hud/battle_button.h"
#include "engine/core/curve.h"

namespace App::Ui {

// The hand of a deck that is larger than it: four cards, and the one that comes next. The battle says in which order
// cards come; this moves them there. A card that the player has played fades, and the next one slides into its place.
class CardSwitcher final : public Engine::Component {
public:
  using Card = Ref<BattleButtonController>;
  using Model = Battle::BattleUiButtonModel*;

  RequiredRef<Engine::Object> NextUnitSlot;
  float SwitchAnimTime = 0.2f;  // Seconds in which the next card comes...
  float AlphaAnimTime = 0.2f;   // ... after the played one has gone in these.
  // How far the next card has come, and how far it has grown, from 0 to 1 in that time: a little too far, and smoothly.
  Engine::Curve AnimCurve = {{{0, 0, 4.70158f, 4.70158f}, {1, 1}}};
  Engine::Curve ScaleCurve = {{{0, 0, 3, 3}, {1, 1}}};
  FIELDS(NextUnitSlot, SwitchAnimTime, AlphaAnimTime, AnimCurve, ScaleCurve)

  void Init(std::vector<Card> cards, Battle::BattleUiModel& model, std::vector<Ref<Engine::Object>> slots);
  // Only what the player uses is animated.
  void OnCardClick(BattleButtonController& usedCard) { lastClickedCard = &usedCard; }

private:
  // A card that was played and is still seen.
  struct AnimatedUseCard {
    Card Used;
    Ref<Engine::Object> FreeSlotContainer;
    std::vector<std::pair<Ref<Engine::Graphic>, float>> OriginalAlphas;
  };

  Engine::Coroutine SetNextCard(Model coming, Model used);
  void SetNewNextCard(Model coming);
  void SwitchUsedAndNextCards(Card used);
  Engine::Coroutine SwitchUsedAndNextCardsWithAnim(Card used);
  Engine::Coroutine AnimateUseCard(Card used, Ref<Engine::Object> freeSlot);
  Engine::Coroutine AnimateNextCard(Card next, Vector3 from, Vector3 to);
  bool FinishUseCardAnimation(const Card& used);  // At once. False when none is under way.

  Card Find(Model model) const;
  Card NextCard() const;
  Ref<Engine::Object> TakeFreeSlot(BattleButtonController& forCard);

  static constexpr size_t HandSize = 4;
  Vector3 restingScale = {1, 1, 1};            // On whatever slot. A card's own may still grow.
  std::vector<Ref<Engine::Object>> unitSlots;  // The first four are the hand, the others are hidden.
  std::vector<Card> buttons;
  int freeSlotIndex = -1;  // Where the card lay that comes next now.
  Card lastClickedCard;
  std::deque<Model> cardsNeedToBePlaced;  // Announced as next, and not there yet.
  std::vector<AnimatedUseCard> animatedUsedCards;
};

}  // namespace App::Ui
