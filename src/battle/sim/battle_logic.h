#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "battle/sim/battle_config.h"
#include "battle/sim/battle_host.h"
#include "battle/sim/battle_ui_model.h"
#include "battle/sim/component_lookup.h"
#include "battle/sim/event_reporter.h"
#include "battle/sim/mission_record.h"
#include "battle/sim/tutorial_access.h"

namespace App::Battle {

namespace AISM {
class AIModule;
}

// The cards of one summoner, in the order of the team.
struct PlayerInfo {
  std::vector<int> UnitIds;
  std::vector<std::pair<int, int>> UnitSkillIds;  // A card and the button of its units' skill.
};

// One battle on a lane between two summoners. It moves in steps of 33 ms, and the same seed and commands always give
// the same battle. Make it, listen to its events, call InitEntities, then Update with every frame.
//
// The left summoner is PlayerId and advances toward +. With FlippedSides the device's user is the right one; then only
// the picture is mirrored.
class BattleLogic {
  struct Rules;  // Everything that runs in the battle, in its order.

public:
  static constexpr int FRAME_LIMIT_MS = 33;

  BattleLogic(BattleConfig config, BattleHost host);
  ~BattleLogic();
  void InitEntities();
  void Update(int elapsedTimeMs);  // 0 while paused. Runs every step that has become due.

  BattleUiModel* GetBattleModel(int summoner) const;  // None before InitEntities.
  void SetAutoplay(bool enable);
  void PlayerTaunt(const std::string& taunt);  // Only a real-time opponent hears it.
  void QuitEventBattle();
  void ManualTargetting(float pos);  // The user picked a position on the screen.
  void Cancel();                     // They picked none after all.

  Event<TimePhases>& OnTimePhaseChanged();
  int LocalPlayerId() const { return FlippedSides ? EnemyId : PlayerId; }  // The summoner of the device's user.
  int Other() const { return FlippedSides ? PlayerId : EnemyId; }

  BattleConfig Config;
  BattleRandom& Rng = Config.Rng;
  const BattleModes BattleMode = Config.Mode;
  const bool FlippedSides = Config.AsSecondPlayer;
  Lib::ECS::EntityManager Manager;
  ComponentLookup Lookup{Manager};
  int PlayerId = -1;
  int EnemyId = -1;
  std::map<int, PlayerInfo> Players;  // By summoner.

  int PlayTime = 0;  // Milliseconds at the end of the current step.
  int RealTime = 0;  // Milliseconds handed to Update.
  int Frame = 0;     // Steps finished.
  bool GameOver = false;
  bool IsDecided() const { return GameOver || Recording.IsOver(); }  // Nothing changes the outcome any more.

private:
  void AddCards(const std::vector<std::shared_ptr<UnitStats>>& team, int summoner);
  void CompileSkills(UnitStats& unit);
  void AddController();  // Whoever plays the other side.
  void AddPvpOpponent();
  AISM::AIModule& AddWeightedAI(int summoner);
  void CreateMeteorStorm();
  void OnGameOver(MissionRecord& record);

  BattleHost host;
  std::map<int, std::unique_ptr<BattleUiModel>> models;
  AISM::AIModule* autoPlayAI = nullptr;
  std::unique_ptr<Rules> rules;

public:
  EventReporter& Events;
  MissionRecord& Recording;
  Battle::TutorialAccess TutorialAccess{Lookup};
};

}  // namespace App::Battle
