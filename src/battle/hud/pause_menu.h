#pragma once

#include <functional>

#include "battle/view/battle_session.h"
#include "ui/window.h"
#include "ui_common/small_widgets.h"

namespace App::Ui {

inline constexpr auto PauseMenu = "PvpPauseMenuWindow";

// The pause menu of a battle. Lets the player leave and turn sound and music on or off. Real-time matches continue
// while it's open.
class PauseMenuController final : public Lib::Ui::WindowController {
public:
  struct PauseParams {
    Ref<Vis::IBattleSession> Battle;
    std::function<void(bool isPaused)> OnPause;  // Updates the pause button.
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnContinue, BtnHome;
  // Warnings that explain what happens to trophies or points if the player leaves.
  RequiredRef<Engine::Object> PnlTrophyWarning, PnlBeatEmUpWarning;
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
