#include "battle/hud/card_switcher.h"

#include <algorithm>

#include "engine/core/frame_time.h"

namespace App::Ui {

using Engine::Time;

namespace {

void SetUsable(BattleButtonController& card, bool isUsable) {
  card.View->Button->SetInteractable(isUsable);
  card.View->ShowCost(isUsable);
  card.EnableDrag(isUsable);
}

}  // namespace

void CardSwitcher::Init(std::vector<Card> cards, Battle::BattleUiModel& model, std::vector<Ref<Engine::Object>> slots) {
  buttons = std::move(cards);
  if (!buttons.empty()) restingScale = buttons.front()->Owner()->LocalScale();
  unitSlots = std::move(slots);
  for (size_t i = HandSize; i < unitSlots.size(); ++i) unitSlots[i]->SetActive(false);
  if (buttons.size() <= HandSize) return;  // All cards fit into the hand, so they are never switched.
  model.Hand().OnNewPreview.Add(
      this, [this](Model nextModel, Model usedModel) { Engine::Run(this, SetNextCard(nextModel, usedModel)); });
  SetNewNextCard(buttons[HandSize]->Params.BattleButton);  // The first card that isn't in the hand.
}

CardSwitcher::Card CardSwitcher::FindButton(Model model) const {
  auto found = std::ranges::find_if(buttons, [&](const Card& card) { return card->Params.BattleButton == model; });
  if (found == buttons.end()) throw Error("The HUD has no button for a card of the simulation");
  return *found;
}

CardSwitcher::Card CardSwitcher::GetPreviewCard() const {
  return NextUnitSlot->Child(0)->Get<BattleButtonController>();
}

// Puts the next card into the preview slot, after the previous preview card has moved into the used card's slot. If
// cards are played quickly, several of these coroutines run at the same time. In that case, the later one finishes the
// earlier one's work.
Engine::Coroutine CardSwitcher::SetNextCard(Model nextModel, Model usedModel) {
  if (!cardsNeedToBePlaced.empty()) {
    Model previousModel = cardsNeedToBePlaced.front();
    cardsNeedToBePlaced.pop_front();
    SetNewNextCard(previousModel);
  }
  cardsNeedToBePlaced.push_back(nextModel);
  if (usedModel) {
    Card usedCard = FindButton(usedModel);
    // Only cards that were used by the player are animated.
    if (usedCard == lastClickedCard) co_await SwitchUsedAndNextCardsWithAnim(usedCard);
    else SwitchUsedAndNextCards(usedCard);
  }
  if (cardsNeedToBePlaced.empty() || cardsNeedToBePlaced.front() != nextModel) co_return;
  cardsNeedToBePlaced.pop_front();
  SetNewNextCard(nextModel);
}

// Moves the card to the preview slot. Its previous slot becomes free for the next card that is played.
void CardSwitcher::SetNewNextCard(Model nextModel) {
  Card card = FindButton(nextModel);
  FinishUseCardAnimation(card);  // If it was played a moment ago, it may still be fading out.
  SetUsable(*card, false);
  freeSlotIndex = card->Params.CardIndex;
  card->Params.CardIndex = BattleButtonController::Next;
  card->View->EnlargeLevel(true);
  card->Owner()->SetParent(NextUnitSlot);
  card->Owner()->SetLocalScale(restingScale);
  card->Owner()->SetLocalPosition({});
}

// Assigns the free slot to the card, and returns the slot.
Ref<Engine::Object> CardSwitcher::TakeFreeSlot(BattleButtonController& forCard) {
  int index = std::exchange(freeSlotIndex, -1);
  forCard.Params.CardIndex = index;
  return unitSlots[size_t(index)];
}

void CardSwitcher::SwitchUsedAndNextCards(Card usedCard) {
  int slotIndex = usedCard->Params.CardIndex;  // TakeFreeSlot changes the card's index.
  Card nextCard = GetPreviewCard();
  auto moveToSlot = [&](const Card& card, const Ref<Engine::Object>& slot) {
    card->Owner()->SetParent(slot);
    card->Owner()->SetLocalPosition({});
    card->Owner()->SetLocalScale(restingScale);
  };
  moveToSlot(usedCard, TakeFreeSlot(*usedCard));
  SetUsable(*nextCard, true);
  nextCard->View->EnlargeLevel(false);
  nextCard->Params.CardIndex = slotIndex;
  moveToSlot(nextCard, unitSlots[size_t(slotIndex)]);
}

Engine::Coroutine CardSwitcher::SwitchUsedAndNextCardsWithAnim(Card usedCard) {
  int slotIndex = usedCard->Params.CardIndex;  // TakeFreeSlot changes the card's index.
  Ref<Engine::Object> freeSlot = TakeFreeSlot(*usedCard);
  Card nextCard = GetPreviewCard();
  Vector3 start = nextCard->Owner()->Position(), end = usedCard->Owner()->Position();
  nextCard->Params.CardIndex = slotIndex;
  nextCard->Owner()->SetParent(unitSlots[size_t(slotIndex)]);
  // The fade-out after the card's last use may have restored an outdated transparency.
  nextCard->View->SetFrameTransparent(!nextCard->View->Button->IsEnabled());
  co_await AnimateUseCard(usedCard, freeSlot);
  nextCard->View->EnlargeLevel(false);
  co_await AnimateNextCard(nextCard, start, end);
  if (nextCard->Params.CardIndex != slotIndex) co_return;  // The card has been used in the meantime.
  SetUsable(*nextCard, true);
  nextCard->Owner()->SetLocalPosition({});
  nextCard->Owner()->SetLocalScale(restingScale);
}

Engine::Coroutine CardSwitcher::AnimateUseCard(Card usedCard, Ref<Engine::Object> freeSlot) {
  AnimatedUseCard fade{.Used = usedCard, .FreeSlotContainer = freeSlot};
  for (const Ref<Engine::Graphic>& part :
       usedCard->Owner()->FindAllInChildren<Engine::Graphic>(Engine::Include::Inactive))
    fade.OriginalAlphas.emplace_back(part, part->Color.a);
  animatedUsedCards.push_back(fade);
  double startTime = Time.Now;
  // The animation ends early if the card moves to the preview slot in the meantime.
  auto isFading = [&] {
    return std::ranges::find(animatedUsedCards, usedCard, &AnimatedUseCard::Used) != animatedUsedCards.end();
  };
  while (Time.Now - startTime < double(AlphaAnimTime) && isFading()) {
    float remaining = 1 - (float(Time.Now - startTime) / AlphaAnimTime);
    for (auto& [part, alpha] : fade.OriginalAlphas) part->Color.a = alpha * remaining;
    co_await Engine::NextFrame();
  }
  FinishUseCardAnimation(usedCard);
}

bool CardSwitcher::FinishUseCardAnimation(const Card& usedCard) {
  auto fade = std::ranges::find(animatedUsedCards, usedCard, &AnimatedUseCard::Used);
  if (fade == animatedUsedCards.end()) return false;
  usedCard->Owner()->SetParent(fade->FreeSlotContainer);
  usedCard->Owner()->SetLocalPosition({});
  usedCard->Owner()->SetLocalScale(restingScale);
  for (auto& [part, alpha] : fade->OriginalAlphas) part->Color.a = alpha;
  animatedUsedCards.erase(fade);
  return true;
}

Engine::Coroutine CardSwitcher::AnimateNextCard(Card nextCard, Vector3 start, Vector3 end) {
  int slotIndex = nextCard->Params.CardIndex;
  float initialScale = nextCard->Owner()->LocalScale().x;
  double startTime = Time.Now;
  float progress = 0;
  while (progress < 1 && nextCard->Params.CardIndex == slotIndex) {
    progress = SwitchAnimTime > 0 ? std::min(1.f, float(Time.Now - startTime) / SwitchAnimTime) : 1;
    Vector2 position = Lerp(start.xy(), end.xy(), AnimCurve.At(progress));
    nextCard->Owner()->SetPosition({position.x, position.y, nextCard->Owner()->Position().z});
    nextCard->Owner()->SetLocalScale(Lerp(initialScale, restingScale.x, ScaleCurve.At(progress)));
    co_await Engine::NextFrame();
  }
}

}  // namespace App::Ui
