#pragma once

#include <functional>

#include "battle/view/battle_session.h"
#include "kit/small_widgets.h"
#include "ui/window.h"

namespace App::Ui {

// The way out of a battle, and the switches for sound and music. A match against somebody goes on behind it.
class PauseMenuController final : public Lib::Ui::WindowController {
public:
  struct PauseParams {
    Ref<Vis::IBattleSession> Battle;
    std::function<void(bool isPaused)> OnPause;  // The button from which it was opened shows it.
  };

  Ref<Lib::Ui::Comp::CButton> BtnContinue, BtnHome;
  Ref<Engine::Object> PnlTrophyWarning, PnlBeatEmUpWarning;  // What leaving costs.
  Ref<SwitchController> SfxCntr, MusicCntr;
  FIELDS_AFTER(WindowController, Required(BtnContinue), Required(BtnHome), Required(PnlTrophyWarning),
               Required(PnlBeatEmUpWarning), Required(SfxCntr), Required(MusicCntr))

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void SetHints();
  void Continue();
  void Quit();

  PauseParams pauseParams;
};

}  // namespace App::Ui
