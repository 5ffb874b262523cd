#include "battle/hud/card_switcher.h"

#include <algorithm>

#include "engine/core/frame_time.h"

namespace App::Ui {

using Engine::Time;

namespace {

void SetUsable(BattleButtonController& card, bool usable) {
  card.View->Button->SetInteractable(usable);
  card.View->ShowCost(usable);
  card.EnableDrag(usable);
}

}  // namespace

void CardSwitcher::Init(std::vector<Card> cards, Battle::BattleUiModel& model, std::vector<Ref<Engine::Object>> slots) {
  buttons = std::move(cards);
  if (!buttons.empty()) restingScale = buttons.front()->Owner()->LocalScale();
  unitSlots = std::move(slots);
  for (size_t i = HandSize; i < unitSlots.size(); ++i) unitSlots[i]->SetActive(false);
  if (buttons.size() <= HandSize) return;
  model.Hand().OnNewPreview.Add(this,
                                [this](Model coming, Model used) { Engine::Run(this, SetNextCard(coming, used)); });
  SetNewNextCard(buttons[HandSize]->Params.BattleButton);
}

CardSwitcher::Card CardSwitcher::Find(Model model) const {
  auto found = std::ranges::find_if(buttons, [&](const Card& card) { return card->Params.BattleButton == model; });
  if (found == buttons.end()) throw Error("The HUD has no button for a card of the simulation");
  return *found;
}

CardSwitcher::Card CardSwitcher::NextCard() const { return NextUnitSlot->Child(0)->Get<BattleButtonController>(); }

// If cards are played quickly, several of these run at the same time. Then the later one finishes the work of the
// earlier one.
Engine::Coroutine CardSwitcher::SetNextCard(Model coming, Model used) {
  if (!cardsNeedToBePlaced.empty()) {
    Model earlier = cardsNeedToBePlaced.front();
    cardsNeedToBePlaced.pop_front();
    SetNewNextCard(earlier);
  }
  cardsNeedToBePlaced.push_back(coming);
  if (used) {
    Card card = Find(used);
    if (card == lastClickedCard) co_await SwitchUsedAndNextCardsWithAnim(card);
    else SwitchUsedAndNextCards(card);
  }
  if (cardsNeedToBePlaced.empty() || cardsNeedToBePlaced.front() != coming) co_return;
  cardsNeedToBePlaced.pop_front();
  SetNewNextCard(coming);
}

void CardSwitcher::SetNewNextCard(Model coming) {
  Card card = Find(coming);
  FinishUseCardAnimation(card);
  SetUsable(*card, false);
  freeSlotIndex = card->Params.CardIndex;
  card->Params.CardIndex = BattleButtonController::Next;
  card->Owner()->SetParent(NextUnitSlot);
  card->Owner()->SetLocalScale(restingScale);
  card->Owner()->SetLocalPosition({});
}

Ref<Engine::Object> CardSwitcher::TakeFreeSlot(BattleButtonController& forCard) {
  int index = std::exchange(freeSlotIndex, -1);
  forCard.Params.CardIndex = index;
  return unitSlots[size_t(index)];
}

void CardSwitcher::SwitchUsedAndNextCards(Card used) {
  int slotIndex = used->Params.CardIndex;
  Card next = NextCard();
  auto moveToSlot = [&](const Card& card, const Ref<Engine::Object>& slot) {
    card->Owner()->SetParent(slot);
    card->Owner()->SetLocalPosition({});
    card->Owner()->SetLocalScale(restingScale);
  };
  moveToSlot(used, TakeFreeSlot(*used));
  SetUsable(*next, true);
  next->Params.CardIndex = slotIndex;
  moveToSlot(next, unitSlots[size_t(slotIndex)]);
}

Engine::Coroutine CardSwitcher::SwitchUsedAndNextCardsWithAnim(Card used) {
  int slotIndex = used->Params.CardIndex;
  Ref<Engine::Object> freeSlot = TakeFreeSlot(*used);
  Card next = NextCard();
  Vector3 from = next->Owner()->Position(), to = used->Owner()->Position();
  next->Params.CardIndex = slotIndex;
  next->Owner()->SetParent(unitSlots[size_t(slotIndex)]);
  next->View->SetFrameTransparent(!next->View->Button->IsEnabled());
  co_await AnimateUseCard(used, freeSlot);
  co_await AnimateNextCard(next, from, to);
  if (next->Params.CardIndex != slotIndex) co_return;  // The card has been used in the meantime.
  SetUsable(*next, true);
  next->Owner()->SetLocalPosition({});
  next->Owner()->SetLocalScale(restingScale);
}

Engine::Coroutine CardSwitcher::AnimateUseCard(Card used, Ref<Engine::Object> freeSlot) {
  AnimatedUseCard fade{.Used = used, .FreeSlotContainer = freeSlot};
  for (const Ref<Engine::Graphic>& part : used->Owner()->FindAllInChildren<Engine::Graphic>(Engine::Include::Inactive))
    fade.OriginalAlphas.emplace_back(part, part->Color.a);
  animatedUsedCards.push_back(fade);
  double startTime = Time.Now;
  auto isFading = [&] {
    return std::ranges::find(animatedUsedCards, used, &AnimatedUseCard::Used) != animatedUsedCards.end();
  };
  while (Time.Now - startTime < double(AlphaAnimTime) && isFading()) {
    float remaining = 1 - (float(Time.Now - startTime) / AlphaAnimTime);
    for (auto& [part, alpha] : fade.OriginalAlphas) part->Color.a = alpha * remaining;
    co_await Engine::NextFrame();
  }
  FinishUseCardAnimation(used);
}

bool CardSwitcher::FinishUseCardAnimation(const Card& used) {
  auto fade = std::ranges::find(animatedUsedCards, used, &AnimatedUseCard::Used);
  if (fade == animatedUsedCards.end()) return false;
  used->Owner()->SetParent(fade->FreeSlotContainer);
  used->Owner()->SetLocalPosition({});
  used->Owner()->SetLocalScale(restingScale);
  for (auto& [part, alpha] : fade->OriginalAlphas) part->Color.a = alpha;
  animatedUsedCards.erase(fade);
  return true;
}

Engine::Coroutine CardSwitcher::AnimateNextCard(Card next, Vector3 from, Vector3 to) {
  int slotIndex = next->Params.CardIndex;
  float initialScale = next->Owner()->LocalScale().x;
  double startTime = Time.Now;
  for (float progress = 0; progress < 1 && next->Params.CardIndex == slotIndex;) {
    progress = SwitchAnimTime > 0 ? std::min(1.f, float(Time.Now - startTime) / SwitchAnimTime) : 1;
    Vector2 position = Lerp(from.xy(), to.xy(), AnimCurve.At(progress));
    next->Owner()->SetPosition({position.x, position.y, next->Owner()->Position().z});
    next->Owner()->SetLocalScale(Lerp(initialScale, restingScale.x, ScaleCurve.At(progress)));
    co_await Engine::NextFrame();
  }
}

}  // namespace App::Ui
