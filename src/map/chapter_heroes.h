#pragma once

#include <vector>

#include "cards/card_controller.h"

namespace App::Ui {

// The heroes that one can meet in a chapter of the campaign, side by side. It owns their cards.
class ChapterHeroes final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Slot;  // The room of one card; each gets a copy.
  FIELDS(Slot)

  const std::vector<Ref<CardController>>& Show(int chapter);  // From 1.
  void Destroyed() override { Clear(); }

private:
  void Clear();
  std::vector<Ref<CardController>> cards;
};

}  // namespace App::Ui
