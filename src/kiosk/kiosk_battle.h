#pragma once

#include <vector>

#include "battle/hud/game_scene.h"
#include "battle/screens/win_lose_window.h"
#include "battle/sim/processors/game_processor.h"
#include "battle/view/session.h"
#include "kiosk/kiosk_root.h"

namespace App::Kiosk {

// Plays one side's cards by its player's buttons: each card has one of its own, and is told whether it can be played.
class VyxOMatProcessor final : public Battle::Processors::GameProcessor, public Tracked {
public:
  VyxOMatProcessor(Ref<VyxOMatController> controller, Battle::BattleLogic& logic, Battle::BattleUiModel& model);

private:
  void Run(const Lib::ECS::RunContext& context, const Lib::ECS::EntitySet& selected) override;
  void Play(Battle::BattleUiButtonModel& card);
  void SendState(const VyxOMatController::ButtonStates& usable, int energy);

  Ref<VyxOMatController> controller;
  Battle::BattleUiModel& model;
  std::vector<int> buttonsPressed;  // Since the last step.
  VyxOMatController::ButtonStates sentButtons = {};
  int sentEnergy = -1;
};

// A battle of both players: the keys lead it.
class VyxOMatSession final : public Vis::BattleSession {
protected:
  void Prepare(Battle::BattleHost& host) override;
  void LeaveToLobby() override;  // They choose anew: there is no lobby.
};

// The HUD with both hands on the table.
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

// Who of the two has won. Then they choose anew.
class VyxOMatWinLoseController final : public Lib::Ui::WindowController {
public:
  RequiredRef<AnimationHelpController> WinCntr, LoseCntr;
  RequiredRef<Engine::Object> FirstWins, SecondWins;  // Below "Victory!".
  FIELDS_WITH_BASE(WindowController, WinCntr, LoseCntr, FirstWins, SecondWins)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  void OnAnimationEnd();
};

}  // namespace App::Kiosk
