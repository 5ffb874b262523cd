#pragma once

#include <functional>

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "ui/button.h"

namespace App::Ui {

// A switch for an option. Clicking its button toggles it.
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

  Ref<Lib::Ui::Comp::CButton> BtnSwitch;  // By default, the button on the same object.
  RequiredRef<Engine::Object> ImgTick;    // Visible while the switch is on.
  FIELDS(Named("Value", isOn), BtnSwitch, ImgTick)
  ::Event<SwitchController&> Switched;

  void Init(SwitchType newType, bool newState);
  void Switch();
  bool On() const { return isOn; }
  SwitchType Type() const { return type; }

  void Created() override;

private:
  SwitchType type = ST_SFX;
  bool isOn = false;
};

// Shows the current and maximum energy of one side in a battle.
class EnergyBarController final : public Engine::Component {
public:
  struct Param {
    std::function<float()> Value;
    int MaxValue = 0;
  };
  Param Params;  // The labels are only updated if Value is set.

  RequiredRef<Engine::Label> LblActualEnergy;
  RequiredRef<Engine::Label> LblMaxEnergy;
  FIELDS(LblActualEnergy, LblMaxEnergy)
  void Frame() override;
};

// Blocks touches on and around its object while it exists.
class TouchBlocker final : public Engine::Component {
public:
  void Created() override;
  void Destroyed() override;

private:
  Ref<Engine::Object> blocker;
};

// Turns one figure into another: the old figure fades to white, and the new one from white to its own colours.
class VisualFadeEffect final : public Engine::Component {
public:
  // The durations are in seconds. `onWhite` is called when the old figure is completely white. Swap the figures in this
  // callback, so that the player doesn't notice.
  Engine::Coroutine Run(Ref<Engine::Object> oldFigure, Ref<Engine::Object> newFigure, float toWhite, float toNormal,
                        std::function<void()> onWhite);
};

}  // namespace App::Ui
