#pragma once

#include <vector>

#include "cards/card_controller.h"

namespace App::Ui {

// Shows a row with the heroes that a campaign chapter unlocks. Owns their cards.
class ChapterHeroes final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Slot;  // The template for the parent object of each card.
  FIELDS(Slot)

  const std::vector<Ref<CardController>>& Show(int chapter);  // `chapter` is 1-based.
  void Destroyed() override { Clear(); }

private:
  void Clear();
  std::vector<Ref<CardController>> cards;
};

}  // namespace App::Ui
