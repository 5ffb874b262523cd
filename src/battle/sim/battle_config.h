#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "battle/sim/battle_params.h"
#include "battle/sim/random.h"
#include "battle/sim/stats.h"
#include "battle/sim/unit_stats_factory.h"
#include "data/scripted_ai.h"
#include "data/user_info.h"

namespace App::Battle {

// One side of a battle: its summoner and the cards in its team.
struct PlayerConfig {
  std::shared_ptr<CharacterStats> Stats;
  std::vector<std::shared_ptr<UnitStats>> Team;        // In hand order.
  const Db::AI::ScriptedAIPattern* AISetup = nullptr;  // Only set for scripted enemies.
};

// Where the battle takes place.
struct LevelConfig {
  std::string MissionId;
  std::string EnvMissionId;  // The mission whose environment is shown.
  std::string EnvironmentId;
  int Distance = 0;    // Between the summoners, in lane units. Odd numbers are rounded down.
  int Difficulty = 0;  // The level of the enemy team. Only set for scripted enemies.
  float SpawnPressure = 0;
};

// The configuration of one battle. Create a new one for each battle, because the battle modifies it. `Player` is the
// summoner on the left.
class BattleConfig {
public:
  // `seed` initialises the random number generator. If `halfHealthStun` is true, units are stunned when their health
  // falls below half.
  BattleConfig(const Db::Data& data, const Db::CustomSettings& settings, int seed, bool halfHealthStun = false);

  // Configures a mission against its scripted enemy.
  void InitScriptedBattle(const Usr::Data::UserInfo& user, const Db::Mission* mission,
                          const Db::MissionEnvSetup* envSetup);
  // Configures any other battle involving this device's user. If `asSecondPlayer` is true, the user is the summoner on
  // the right. The enemy's equipped perks are only used in a real-time match or if `withEnemyPerks` is true.
  void InitPvpBattle(BattleModes mode, const std::string& arena, const Usr::Data::UserInfo& user,
                     const Usr::Data::UserInfo& enemy, bool asSecondPlayer, const Db::Mission* mission,
                     const Db::MissionEnvSetup* envSetup, bool withEnemyPerks = false);
  // Configures a demonstration battle between the teams of two other players. Currently unused.
  void InitAutoBattle(const std::string& arena, const Usr::Data::UserInfo& player1, const Usr::Data::UserInfo& player2,
                      const Db::MissionEnvSetup* envSetup);
  void MarkAsEventBattle(const std::string& eventId);

  const Db::Data& Data;
  const Db::CustomSettings PrototypeSettings;
  Battle::UnitStatsFactory UnitStatsFactory;
  std::shared_ptr<GlobalBattleParams> GlobalParams;
  BattleRandom Rng;

  BattleModes Mode = BattleModes::Validation;
  bool AsSecondPlayer = false;
  PlayerConfig Player;
  PlayerConfig Enemy;
  LevelConfig Level;
  int StormCountdown = 0;  // Milliseconds until the meteor storm starts.
  int StormPower = 0;      // The damage of each meteor.
  // The ID of the mission or live event. For other battles, the opponent's key. For demonstration battles, the keys of
  // both players, separated by "|".
  std::string BattleId;
  std::string Arena;

private:
  // The mission's map icon, which affects how fast the AI's energy recharges. Unset if the battle isn't on the map.
  using MapIconId = std::optional<std::string>;
  PlayerConfig ConfigureSummoner(const std::string& name, const Usr::Data::UserInfo& player, bool withPerks) const;
  PlayerConfig ConfigureEnemy(const Usr::Data::UserInfo& enemy, int league, const MapIconId& mapIcon,
                              bool withPerks) const;
  std::shared_ptr<CharacterStats> CreateSummoner(const std::string& name, const std::string& id, int health,
                                                 int attack) const;
  std::shared_ptr<UnitStats> CreateCharacterAttackStats(int damage, int health) const;
  float GetEnemyEnergyRecharge(int league, const MapIconId& mapIcon = {}) const;
  void SetEnvironment(const Db::MissionEnvSetup* envSetup);
  void SetPvpStorm(int level1, int level2);
  void ShuffleTeams();
};

}  // namespace App::Battle
