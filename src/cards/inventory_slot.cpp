#include "cards/inventory_slot.h"

namespace App::Ui {

void InventorySlot::AddCard(CardController& added) {
  ShowInUseText(false);
  card = &added;
  added.View->SetParent(Owner());
  DestroyInUseCard();
}

void InventorySlot::RemoveCard() {
  ShowInUseText(true);
  if (card) card->View->SetParent(nullptr);
  card = nullptr;
}

void InventorySlot::AddInUseCard(CardController& twin) {
  twin.Owner()->Name = "InUse_" + Id;
  twin.View->SetParent(Owner());
  twin.Owner()->SetSiblingIndex(0);
  inUseCard = &twin;
}

void InventorySlot::DestroyInUseCard() {
  if (inUseCard) inUseCard->Destroy();
  inUseCard = nullptr;
}

void InventorySlot::Reset() {
  DestroyInUseCard();
  ShowInUseText(true);
  card = nullptr;
}

}  // namespace App::Ui
