#pragma once

#include <string>

#include "base/fields.h"
#include "engine/core/component.h"

namespace App::Ui {

// Shows a rarity by colour: recolours all images on this object and its descendants whose style contains a rarity, such
// as "card common" and "disc common".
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
