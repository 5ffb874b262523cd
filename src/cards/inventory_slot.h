#pragma once

#include <string>

#include "cards/card_controller.h"

namespace App::Ui {

// The place of one card in the collection. While the card is in the team, a faded twin of it lies here.
class InventorySlot final : public Lib::Res::PoolableGameObject {
public:
  Ref<Engine::Object> InUseText;
  FIELDS(InUseText)

  std::string Id;  // Of the one card that belongs here.

  Ref<CardController> Card() const { return card; }  // None while it is in the team.
  Ref<CardController> GetInUseCard() const { return inUseCard; }
  void AddCard(CardController& added);
  void RemoveCard();
  void AddInUseCard(CardController& twin);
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
