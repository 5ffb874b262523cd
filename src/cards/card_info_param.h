#pragma once

#include <optional>
#include <string>

#include "data/cards.h"

namespace App::Ui {

// Which card the window "CardInfoWindow" shows. Most screens call CardController::ShowDetail, which fills this in.
struct CardInfoParam {
  std::string UnitId;
  std::string SpecialText;  // In place of the level: how the player will get this card.
  std::string Source;       // Who asked, "CardController" in the collection.
  bool EnemyUnit = false;   // It can only be looked at: somebody else's card, or one that the player hasn't got yet.
  const Db::UnitDefinition* UnitDefintion = nullptr;
  std::optional<Usr::Data::CardInfo> CardInfo;  // None for a card that nobody owns.
};

}  // namespace App::Ui
