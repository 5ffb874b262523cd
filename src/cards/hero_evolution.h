#pragma once

#include <string>

#include "cards/card_sprite_loader.h"
#include "cards/stars_controller.h"
#include "ui/window.h"

namespace App::Ui {

// "HeroEvolutionWindow": compares a hero's current form with a later form that has more stars. The new stars appear one
// by one.
class HeroEvolutionController final : public Lib::Ui::WindowController {
public:
  struct HeroParams {
    std::string UnitDefId;  // One of the player's cards.
    int ToStar = 1;
  };

  RequiredRef<CardSpriteLoader> SpriteLoaderLeft, SpriteLoaderRight;
  RequiredRef<StarsController> StarsLeft, StarsRight;
  Ref<Engine::Label> LblOrigAttack, LblNewAttack, LblOrigHP, LblNewHP;
  FIELDS_WITH_BASE(WindowController, SpriteLoaderLeft, SpriteLoaderRight, StarsLeft, StarsRight, LblOrigAttack,
                   LblNewAttack, LblOrigHP, LblNewHP)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  Engine::Coroutine PlayStars(int from, int to);
};

}  // namespace App::Ui
