#pragma once

#include <functional>

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "ui/button.h"

namespace App::Ui {

// One of the options that are on or off. Its button flips it by itself.
class SwitchController final : public Engine::Component {
public:
  enum SwitchType {
    ST_SFX,
    ST_MUSIC,
    ST_PUSH_NOTIF,
    ST_BLUR,
    ST_FCB_PHOTO,
    ST_CONSENT_PUSH_SERVICE,
    ST_CONSENT_ATTRIBUTION
  };

  Ref<Lib::Ui::Comp::CButton> BtnSwitch;  // Its own, unless the template says otherwise.
  RequiredRef<Engine::Object> ImgTick;    // Seen while it is on.
  FIELDS(Named("Value", on), BtnSwitch, ImgTick)
  ::Event<SwitchController&> Switched;

  void Init(SwitchType type, bool on);
  void Switch();
  bool On() const { return on; }
  SwitchType Type() const { return type; }

  void Created() override;

private:
  SwitchType type = ST_SFX;
  bool on = false;
};

// How much energy a side of a battle has, as two numbers.
class EnergyBarController final : public Engine::Component {
public:
  struct Param {
    std::function<float()> Value;
    int MaxValue = 0;
  };
  Param Params;  // Without a value it shows nothing.

  RequiredRef<Engine::Label> LblActualEnergy;
  RequiredRef<Engine::Label> LblMaxEnergy;
  FIELDS(LblActualEnergy, LblMaxEnergy)
  void Frame() override;
};

// Keeps all fingers off its object, and off what lies around it, for as long as it is there.
class TouchBlocker final : public Engine::Component {
public:
  void Created() override;
  void Destroyed() override;

private:
  Ref<Engine::Object> layer;
};

// Turns one figure into another: the old one becomes white, and the white one the new.
class VisualFadeEffect final : public Engine::Component {
public:
  // Times in seconds. `onWhite` is when the figures can be changed without anybody seeing it.
  Engine::Coroutine Run(Ref<Engine::Object> from, Ref<Engine::Object> to, float toWhite, float toNormal,
                        std::function<void()> onWhite);
};

}  // namespace App::Ui
