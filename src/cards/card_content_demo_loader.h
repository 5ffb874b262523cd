#pragma once

#include "cards/cards_content_controller.h"

namespace App::Ui {

// Fills the team editor when it is loaded: puts the saved team into the slots and all cards in the game into the
// collection.
class CardContentDemoLoader {
public:
  explicit CardContentDemoLoader(CardsContentController& editor) : editor(editor) {}
  void Load();

private:
  void InitTeam(const Ref<Engine::Object>& cardPrefab);
  void InitInventory(const Ref<Engine::Object>& cardPrefab);

  CardsContentController& editor;
};

}  // namespace App::Ui
