#pragma once

#include <optional>
#include <string>

#include "base/dictionary.h"
#include "battle/sim/random.h"
#include "data/battle_record.h"
#include "data/mission_records.h"
#include "data/user_info.h"

// What the screens pass to a battle, and what they get back from it.
namespace App::Vis {

enum class ResultStatus { Won, Lost, Draw };
ENUM_NAMES(ResultStatus, Won, Lost, Draw)

// Describes a battle that is about to start: its mode, the opponent and the environment. It is passed to the battle's
// scene as "SelectedBattleParams".
struct PreBattleModel {
  std::optional<Usr::Data::UserInfo> Opponent;  // Unset in Pve mode.
  Battle::BattleModes Mode = Battle::BattleModes::Pve;
  const Db::Mission* MissionTemplate = nullptr;  // Not used in Pve mode, which uses MissionId instead.
  std::optional<Db::MissionEnvSetup> Environment;
  std::string MissionId;
  std::string Arena;           // "Map", "arena" or "Event". Empty for missions of the campaign.
  std::string EventId;         // The live event to which the battle belongs, if any.
  bool AsEnemyPlayer = false;  // The player is the summoner on the right, as the second player of a real-time match.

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
  bool IsUnconfirmed = false;  // The server has responded that the battle doesn't count.
  int DamageDone = 0;          // DamageDone and HunterKills are only set in live events, from the server's response.
  Lib::DbDictionary<std::string, int> HunterKills;
};

// What the screens after a battle show.
struct BattleResult {
  ResultStatus Status = ResultStatus::Won;
  int PlayerCrowns = 0;
  int EnemyCrowns = 0;
  int Trophies = 0;
  std::shared_ptr<Vis::PostBattleModel> PostBattleModel;
};

}  // namespace App::Vis
