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

// The button entities of one summoner's cards and skills, in team order.
struct PlayerInfo {
  std::vector<int> UnitIds;
  std::vector<std::pair<int, int>> UnitSkillIds;  // Pairs of a card and its units' skill button.
};

// Simulates a battle between two summoners on a lane, in steps of 33 ms. The simulation is deterministic: the same seed
// and the same commands always produce the same battle. To run a battle, create this object, subscribe to its events,
// call InitEntities, and then call Update every frame.
//
// PlayerId is the summoner on the left, whose units advance in the positive direction. If FlippedSides is true, the
// user of this device is the summoner on the right and sees the lane mirrored.
class BattleLogic {
  struct Rules;  // All processors and services of the battle (battle_rules.h).

public:
  static constexpr int FRAME_LIMIT_MS = 33;

  BattleLogic(BattleConfig config, BattleHost host);
  ~BattleLogic();
  void InitEntities();
  void Update(int elapsedTimeMs);  // Runs all simulation steps that are due. Pass 0 while the game is paused.

  BattleUiModel* GetBattleModel(int summoner) const;  // Returns null before InitEntities.
  void SetAutoplay(bool enable);
  void PlayerTaunt(const std::string& taunt);  // Does nothing outside of real-time matches.
  void QuitEventBattle();
  // Compiles the perks of a unit and of all units that it can summon. Most perks have no effect until they are
  // compiled, so call this for stats that are created during the battle.
  void CompileSkills(UnitStats& unit);
  // Aims the next card that is waiting for a position. `pos` is a position on the lane as the user sees it: mirrored if
  // FlippedSides is true.
  void ManualTargetting(float pos);
  void Cancel();  // Cancels all cards that are waiting for a position.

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
  std::map<int, PlayerInfo> Players;  // Each summoner's cards.

  int PlayTime = 0;  // Battle time at the end of the current simulation step, in milliseconds.
  // The total time passed to Update. After each call, it is less than a simulation step ahead of PlayTime.
  int RealTime = 0;
  int Frame = 0;  // Number of completed simulation steps.
  bool GameOver = false;
  bool IsDecided() const { return GameOver || Recording.IsOver(); }  // True once the outcome is final.

private:
  void AddCards(const std::vector<std::shared_ptr<UnitStats>>& team, int summoner);
  // Adds the processors that play cards: an AI for the opponent or, in battles between two human players, processors
  // that execute their commands. Adds nothing if the mode is Validation.
  void AddControllers();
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
