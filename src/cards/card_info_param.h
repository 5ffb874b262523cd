#pragma once

#include <optional>
#include <string>

#include "data/cards.h"

namespace App::Ui {

// The parameter of "CardInfoWindow". Most screens call CardController::ShowDetail, which fills it in.
struct CardInfoParam {
  std::string UnitId;
  std::string SpecialText;  // Shown instead of the level. Describes how to get the card.
  std::string Source;       // What opened the window, such as "CardController" for the collection.
  // True if the card can only be viewed, for example because it belongs to somebody else.
  bool EnemyUnit = false;
  const Db::UnitDefinition* UnitDefintion = nullptr;
  std::optional<Usr::Data::CardInfo> CardInfo;  // Can be unset if nobody owns the card.
};

}  // namespace App::Ui
