#pragma once

#include <array>
#include <vector>

#include "cards/slot_controller.h"
#include "player/player_icon.h"
#include "ui/ui_scene.h"
#include "ui/window.h"

namespace App::Kiosk {

// The scene before a battle. Opens the window where both players choose their teams.
class VyxOMatLandingSceneController final : public Lib::Ui::UiSceneController {
public:
  void Started() override;
};

// A team of six cards that a player can choose.
class VyxOMatVersusTeamController final : public Lib::Ui::Controller {
public:
  std::vector<Ref<Ui::SlotController>> Slots;
  FIELDS(Required(Slots))
};

// "VyxOMatVersusWindow": each player uses their own controller to choose one of three teams. When both are ready, the
// battle starts.
class VyxOMatVersusController final : public Lib::Ui::WindowController {
public:
  static constexpr int64_t BUTTON_PRESS_TIMEOUT = 200;  // How long further presses are ignored, in milliseconds.
  static constexpr float SMALLER_SCALE = 0.8f, LARGER_SCALE = 1.05f, TWEEN_SPEED = 0.2f;

  // One of the two players.
  struct Side {
    std::vector<Ref<VyxOMatVersusTeamController>> Teams;
    RequiredRef<Engine::Object> KeyHints, ChoosePartyText, ReadyText;
    FIELDS(Required(Teams), KeyHints, ChoosePartyText, ReadyText)
    int SelectedTeam = 0;   // Not in FIELDS: set by the player. An index into Teams.
    int64_t PressedAt = 0;  // Not in FIELDS: the time of the last accepted button press, in Unix milliseconds.
    bool IsReady = false;   // Not in FIELDS: set when the player confirms the team.
  };
  Side Player1, Player2;
  RequiredRef<Lib::Ui::Comp::CButton> BattleButton;
  RequiredRef<Engine::Label> BattleText;
  RequiredRef<Engine::Image> BattleLoadingImage;
  Ref<Ui::UiEnemyIconController> EnemyIconCntr;
  FIELDS_WITH_BASE(WindowController, Player1, Player2, BattleButton, BattleText, BattleLoadingImage, EnemyIconCntr)

  using WindowController::Init;
  void Init(const std::any& param) override;
  void Created() override;

private:
  void LoadCards(Side& side);
  void OnButtonDown(Side& side, int button);
  void ChooseTeam(Side& side, int index);
  void LockInTeam(Side& side);
  void OnStartBattle();
  void OnBattleSceneLoaded();

  bool hasStarted = false;
};

}  // namespace App::Kiosk
