#pragma once

#include <optional>
#include <string>

#include "base/dictionary.h"
#include "battle/sim/random.h"
#include "data/battle_record.h"
#include "data/mission_records.h"
#include "data/user_info.h"

// What a battle is given, and what it gives back to the screens.
namespace App::Vis {

enum class ResultStatus { Won, Lost, Draw };
ENUM_NAMES(ResultStatus, Won, Lost, Draw)

// What kind of battle, against whom and where. It travels to the battle's scene as "SelectedBattleParams".
struct PreBattleModel {
  std::optional<Usr::Data::UserInfo> Opponent;  // None in the campaign.
  Battle::BattleModes Mode = Battle::BattleModes::Pve;
  const Db::Mission* MissionTemplate = nullptr;  // Of all modes but Pve, which goes by MissionId.
  std::optional<Db::MissionEnvSetup> Environment;
  std::string MissionId;
  std::string Arena;           // Empty in the campaign, else "Map", "arena" or "Event".
  std::string EventId;         // Not empty: a battle of that live event.
  bool AsEnemyPlayer = false;  // The player stands on the right: the second one of a real-time match.

  int Seed() const { return seed; }
  void SetSeed(int newSeed) { seed = newSeed, random.Init(newSeed); }
  Battle::BattleRandom& BattleRandom() { return random; }  // The battle's one source of chance.

private:
  int seed = 0;
  Battle::BattleRandom random{0};
};

// How it went.
struct PostBattleModel {
  Battle::BattleSummary BattleRecord;
  std::shared_ptr<PreBattleModel> InputBattleParams;
  bool PlayerWon = false;  // A draw isn't won.
  int DamageDone = 0;      // These two in event battles, as the server counts it.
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
