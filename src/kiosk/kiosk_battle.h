#pragma once

#include <vector>

#include "battle/hud/game_scene.h"
#include "battle/screens/win_lose_window.h"
#include "battle/sim/processors/game_processor.h"
#include "battle/view/session.h"
#include "kiosk/kiosk_root.h"

namespace App::Kiosk {

// Lets one of the players play cards by pressing buttons on a controller. Each card has its own button. Also shows on
// the controller which cards can be played.
class VyxOMatProcessor final : public Battle::Processors::GameProcessor, public Tracked {
public:
  VyxOMatProcessor(Ref<VyxOMatController> controller, Battle::BattleLogic& logic, Battle::BattleUiModel& model);

private:
  void Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet& selected) override;
  void PlayCard(Battle::BattleUiButtonModel& card);
  void SendStateToController(const VyxOMatController::ButtonStates& usableButtons, int energy);

  Ref<VyxOMatController> controller;
  Battle::BattleUiModel& model;
  std::vector<int> buttonsPressed;  // The buttons pressed since the last simulation step.
  VyxOMatController::ButtonStates sentButtons = {};
  int sentEnergy = -1;
};

// A battle between two players, each with their own controller.
class VyxOMatSession final : public Vis::BattleSession {
protected:
  void Prepare(Battle::BattleHost& host) override;
  void LeaveToLobby() override;  // Returns to the team selection, because there is no lobby.
};

// The HUD with both players' cards.
class VyxOMatGameSceneController final : public Ui::GameSceneController {
public:
  RequiredRef<Ui::NewEnergyBar> EnemyNoCostEnergyBar;
  std::vector<Ref<Engine::Object>> EnemyUnitSlots;
  FIELDS_WITH_BASE(GameSceneController, EnemyNoCostEnergyBar, Required(EnemyUnitSlots))

  using GameSceneController::Init;
  void Init(Vis::IBattleSession& session, Battle::BattleUiModel& own, Battle::BattleUiModel& enemy) override;
  void ShowSpellCancel(int entity, std::function<void()> onCancel) override;

private:
  void HideGameUI() override;
};

// Announces the winner or a draw, and then returns to the team selection.
class VyxOMatWinLoseController final : public Lib::Ui::WindowController {
public:
  RequiredRef<AnimationHelpController> WinCntr, LoseCntr;
  RequiredRef<Engine::Object> FirstWins, SecondWins;  // The text below "Victory!".
  FIELDS_WITH_BASE(WindowController, WinCntr, LoseCntr, FirstWins, SecondWins)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnAnimationEnd();
};

}  // namespace App::Kiosk
