#pragma once

#include <deque>
#include <vector>

#include "battle/hud/battle_button.h"
#include "engine/core/curve.h"

namespace App::Ui {

// Manages the hand if the deck has more than four cards: four are in the hand, and the next one is shown as a preview.
// The simulation determines their order. When the player plays a card, it fades out, and the next one slides into its
// slot.
class CardSwitcher final : public Engine::Component {
public:
  static constexpr size_t HandSize = 4;
  using Card = Ref<BattleButtonController>;
  using Model = Battle::BattleUiButtonModel*;

  RequiredRef<Engine::Object> NextUnitSlot;
  float SwitchAnimTime = 0.2f;  // How long the next card takes to slide into the hand, in seconds.
  float AlphaAnimTime = 0.2f;   // How long the played card takes to fade out before that, in seconds.
  // The next card's movement and size during SwitchAnimTime. The movement overshoots a little.
  Engine::Curve AnimCurve = {{{0, 0, 4.70158f, 4.70158f}, {1, 1}}};
  Engine::Curve ScaleCurve = {{{0, 0, 3, 3}, {1, 1}}};
  FIELDS(NextUnitSlot, SwitchAnimTime, AlphaAnimTime, AnimCurve, ScaleCurve)

  void Init(std::vector<Card> cards, Battle::BattleUiModel& model, std::vector<Ref<Engine::Object>> slots);
  // Call this when the player uses a card. Cards that are played in any other way are replaced without an animation.
  void OnCardClick(BattleButtonController& usedCard) { lastClickedCard = &usedCard; }

private:
  // A played card that is still fading out.
  struct AnimatedUseCard {
    Card Used;
    Ref<Engine::Object> FreeSlotContainer;
    std::vector<std::pair<Ref<Engine::Graphic>, float>> OriginalAlphas;
  };

  Engine::Coroutine SetNextCard(Model nextModel, Model usedModel);
  void SetNewNextCard(Model nextModel);
  void SwitchUsedAndNextCards(Card usedCard);
  Engine::Coroutine SwitchUsedAndNextCardsWithAnim(Card usedCard);
  Engine::Coroutine AnimateUseCard(Card usedCard, Ref<Engine::Object> freeSlot);
  Engine::Coroutine AnimateNextCard(Card nextCard, Vector3 start, Vector3 end);
  bool FinishUseCardAnimation(const Card& usedCard);  // Ends the animation immediately. Returns false if there is none.

  Card FindButton(Model model) const;
  Card GetPreviewCard() const;
  Ref<Engine::Object> TakeFreeSlot(BattleButtonController& forCard);

  // The scale of a card in its slot while it isn't being animated.
  Vector3 restingScale = {1, 1, 1};
  std::vector<Ref<Engine::Object>> unitSlots;  // The first four are the hand. The others are hidden.
  std::vector<Card> buttons;
  int freeSlotIndex = -1;  // The slot that the preview card came from. The next card that is played moves there.
  Card lastClickedCard;
  // Next cards announced by the simulation that haven't reached the preview slot yet.
  std::deque<Model> cardsNeedToBePlaced;
  std::vector<AnimatedUseCard> animatedUsedCards;
};

}  // namespace App::Ui
