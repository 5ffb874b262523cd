#pragma once

#include <functional>

#include "battle/view/battle_session.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

inline constexpr auto PauseMenu = "PvpPauseMenuWindow";

// The way out of a battle, and the switches for sound and music. A match against somebody goes on behind it.
class PauseMenuController final : public Lib::Ui::WindowController {
public:
  struct PauseParams {
    Ref<Vis::IBattleSession> Battle;
    std::function<void(bool isPaused)> OnPause;  // The button from which it was opened shows it.
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnContinue, BtnHome;
  RequiredRef<Engine::Object> PnlTrophyWarning, PnlBeatEmUpWarning;  // What leaving costs.
  RequiredRef<SwitchController> SfxCntr, MusicCntr;
  FIELDS_WITH_BASE(WindowController, BtnContinue, BtnHome, PnlTrophyWarning, PnlBeatEmUpWarning, SfxCntr, MusicCntr)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void SetHints();
  void Continue();
  void Quit();

  PauseParams pauseParams;
};

}  // namespace App::Ui
