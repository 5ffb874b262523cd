#pragma once

#include <optional>
#include <string>

#include "base/dictionary.h"
#include "battle/sim/random.h"
#include "data/battle_record.h"
#include "data/mission_records.h"
#include "data/user_info.h"

// The data that the game's screens pass to a battle, and the results that they get back.
namespace App::Vis {

enum class ResultStatus { Won, Lost, Draw };
ENUM_NAMES(ResultStatus, Won, Lost, Draw)

// Describes a battle that is about to start: its mode, the opponent and the environment. Passed to the battle's scene
// as "SelectedBattleParams".
struct PreBattleModel {
  std::optional<Usr::Data::UserInfo> Opponent;  // Unset in Pve mode.
  Battle::BattleModes Mode = Battle::BattleModes::Pve;
  const Db::Mission* MissionTemplate = nullptr;  // Not used in Pve mode, which uses MissionId instead.
  std::optional<Db::MissionEnvSetup> Environment;
  std::string MissionId;
  std::string Arena;           // "Map", "arena" or "Event". Empty for scripted missions on the map.
  std::string EventId;         // The live event that the battle belongs to, if any.
  bool AsEnemyPlayer = false;  // True for the second player of a real-time match, whose summoner is on the right.

  int Seed() const { return seed; }
  void SetSeed(int newSeed) {
    seed = newSeed;
    random.Init(newSeed);
  }
  Battle::BattleRandom& BattleRandom() { return random; }

private:
  int seed = 0;
  Battle::BattleRandom random{0};
};

// The result of a battle.
struct PostBattleModel {
  Battle::BattleSummary BattleRecord;
  std::shared_ptr<PreBattleModel> InputBattleParams;
  bool PlayerWon = false;      // False after a draw.
  bool IsUnconfirmed = false;  // The battle doesn't count, because the server couldn't confirm the result.
  int DamageDone = 0;          // DamageDone and HunterKills are only set in live events, from the server's response.
  Lib::DbDictionary<std::string, int> HunterKills;
};

// The data shown on the post-battle screens.
struct BattleResult {
  ResultStatus Status = ResultStatus::Won;
  int PlayerCrowns = 0;
  int EnemyCrowns = 0;
  int Trophies = 0;
  std::shared_ptr<Vis::PostBattleModel> PostBattleModel;
};

}  // namespace App::Vis
