#pragma once

#include <vector>

#include "cards/card_controller.h"

namespace App::Ui {

// Shows the heroes that a chapter of the campaign unlocks, side by side. Owns their cards.
class ChapterHeroes final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Slot;  // The template of the space that each card takes.
  FIELDS(Slot)

  const std::vector<Ref<CardController>>& Show(int chapter);  // `chapter` is 1-based.
  void Destroyed() override { Clear(); }

private:
  void Clear();
  std::vector<Ref<CardController>> cards;
};

}  // namespace App::Ui
