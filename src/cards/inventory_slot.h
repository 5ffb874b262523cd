#pragma once

#include <string>

#include "cards/card_controller.h"

namespace App::Ui {

// The slot for one particular card in the collection. While that card is in the team, the slot contains a faded copy.
class InventorySlot final : public Lib::Res::PoolableGameObject {
public:
  Ref<Engine::Object> InUseText;
  FIELDS(InUseText)

  std::string Id;  // The ID of the card that belongs in this slot.

  Ref<CardController> Card() const { return card; }  // Null while the card is in the team.
  Ref<CardController> GetInUseCard() const { return inUseCard; }
  Ref<CardController> GetVisibleCard() const { return card ? card : inUseCard; }  // The card, or its faded copy.
  void AddCard(CardController& newCard);
  void RemoveCard();
  void AddInUseCard(CardController& fadedCopy);
  void ShowInUseText(bool show) {
    if (InUseText) InUseText->SetActive(show);
  }

  void Reset() override;

private:
  void DestroyInUseCard();

  Ref<CardController> card;
  Ref<CardController> inUseCard;
};

}  // namespace App::Ui
