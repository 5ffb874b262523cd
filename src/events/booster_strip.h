#pragma once

#include <vector>

#include "data/profile.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/controller.h"

namespace App::Ui {

// The icon of an active booster, with its remaining time.
class BoosterItemController final : public Lib::Ui::Controller {
public:
  Ref<Engine::Image> ImgIcon;
  RequiredRef<Engine::Label> LblCountdown;
  FIELDS(ImgIcon, LblCountdown)

  Usr::Data::TimedUserEffect BoosterEffect;

  void Init(const Usr::Data::TimedUserEffect& effect);
  bool RefreshBoosterCountdown();  // Returns false if the booster has expired.
};

// Shows a row of active boosters. Add them with AddBooster. They disappear when they expire.
class BoostersController final : public Lib::Ui::Controller {
public:
  RequiredRef<Engine::Object> BoosterRes;  // The JSON template of a BoosterItemController.
  FIELDS(BoosterRes)

  void AddBooster(const Usr::Data::TimedUserEffect& effect);  // Replaces an existing booster of the same type.
  void Created() override;

private:
  void OnTimeTick();

  std::vector<Ref<BoosterItemController>> boosters;
};

}  // namespace App::Ui
