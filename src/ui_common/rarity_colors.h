#pragma once

#include <string>

#include "base/fields.h"
#include "engine/core/component.h"

namespace App::Ui {

// Shows the rarity of something by its colours. Repaints all images on this object and below whose style names a
// rarity, such as "card common" and "disc common".
class RarityColors final : public Engine::Component {
public:
  // Expects a name from the game database, such as "Epic". Unknown names are treated as common.
  void Show(const std::string& newRarity);

  FIELDS(Named("Rarity", rarity))
  void Created() override { Show(rarity); }

private:
  std::string rarity = "Common";
};

}  // namespace App::Ui
