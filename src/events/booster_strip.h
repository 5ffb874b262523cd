#pragma once

#include <vector>

#include "data/profile.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/controller.h"

namespace App::Ui {

// One of the effects that the player enjoys for a time, such as more coins, and how long still.
class BoosterItemController final : public Lib::Ui::Controller {
public:
  Ref<Engine::Image> ImgIcon;
  RequiredRef<Engine::Label> LblCountdown;
  FIELDS(ImgIcon, LblCountdown)

  Usr::Data::TimedUserEffect BoosterEffect;

  void Init(const Usr::Data::TimedUserEffect& effect);
  bool RefreshBoosterCountdown();  // False when it is over.
};

// All of them, side by side. Who has the effects adds them.
class BoostersController final : public Lib::Ui::Controller {
public:
  RequiredRef<Engine::Object> BoosterRes;  // The template of a BoosterItemController.
  FIELDS(BoosterRes)

  void AddBooster(const Usr::Data::TimedUserEffect& effect);  // One of each kind: the later word counts.
  void Created() override;

private:
  void OnTimeTick();

  std::vector<Ref<BoosterItemController>> boosters;
};

}  // namespace App::Ui
