#pragma once

#include <string>

#include "base/fields.h"
#include "engine/core/component.h"

namespace App::Ui {

// Shows by its colours how rare something is: repaints all blocks here and below that are painted as one of the
// rarities, such as "card common" and "disc common".
class RarityColors final : public Engine::Component {
public:
  void Show(const std::string& newRarity);  // As the game database names it, "Epic"; an unknown one is common.

  FIELDS(Named("Rarity", rarity))
  void Created() override { Show(rarity); }

private:
  std::string rarity = "Common";
};

}  // namespace App::Ui
