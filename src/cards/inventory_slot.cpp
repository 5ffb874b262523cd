/*
 * Switches a collection slot between its card and a faded copy, and shows the outline while the
 * card is out.
 */
#include "cards/inventory_slot.h"

namespace App::Ui {

void InventorySlot::AddCard(CardController& newCard) {
  ShowInUseText(false);
  card = &newCard;
  newCard.View->SetParent(Owner());
  DestroyInUseCard();
}

// Detaches the card without destroying it, so it can move elsewhere.
void InventorySlot::RemoveCard() {
  ShowInUseText(true);
  if (card) card->View->SetParent(nullptr);
  card = nullptr;
}

void InventorySlot::AddInUseCard(CardController& fadedCopy) {
  fadedCopy.Owner()->Name = "InUse_" + Id;
  fadedCopy.View->SetParent(Owner());
  fadedCopy.Owner()->SetSiblingIndex(0);  // Behind InUseText, the outline of the empty slot.
  inUseCard = &fadedCopy;
}

void InventorySlot::DestroyInUseCard() {
  if (inUseCard) inUseCard->Destroy();
  inUseCard = nullptr;
}

void InventorySlot::Reset() {
  DestroyInUseCard();
  ShowInUseText(true);
  // Forgets the card without detaching or destroying it, unlike the faded copy.
  card = nullptr;
}

}  // namespace App::Ui
