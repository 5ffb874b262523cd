/*
 * Stores a slot's card as the first child of Content, so the object tree itself records whether
 * the slot is free.
 */
#include "cards/slot_controller.h"

#include <utility>

namespace App::Ui {

Ref<Engine::Image> SlotView::FrameImg() const { return Owner()->Child(0)->Get<Engine::Image>(); }

void SlotView::Select() {
  // Repeated calls trigger the animation once, until Deselect resets the flag.
  if (!std::exchange(isSelected, true) && Animator) Animator->Trigger("select");
}

void SlotView::Deselect() {
  if (std::exchange(isSelected, false) && Animator) Animator->Trigger("deselect");
}

Ref<CardController> SlotController::Card() const {
  return IsFree() ? nullptr : Content->Child(0)->Get<CardController>();
}

// Doesn't remove a card that is already there, and Card would keep returning that one, so empty
// the slot first.
void SlotController::AddCard(CardController& card) { card.View->SetParent(Content); }

Ref<CardController> SlotController::PopCard() {
  Ref<CardController> card = Card();
  if (card) card->View->SetParent(nullptr);
  return card;
}

}  // namespace App::Ui
