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

// One of the two sides: its summoner and the cards of its team.
struct PlayerConfig {
  std::shared_ptr<CharacterStats> Stats;
  std::vector<std::shared_ptr<UnitStats>> Team;        // In the order of the hand.
  const Db::AI::ScriptedAIPattern* AISetup = nullptr;  // Of the enemy in a mission.
};

// Where the battle is fought, and how far the summoners stand apart.
struct LevelConfig {
  std::string MissionId;
  std::string EnvMissionId;  // Whose environment is shown.
  std::string EnvironmentId;
  int Distance = 0;    // Between the summoners.
  int Difficulty = 0;  // The enemy team's level, in missions.
  float SpawnPressure = 0;
};

// Everything that one battle is built from. Make one for each battle: its records change while the battle runs.
// Player is the left summoner.
class BattleConfig {
public:
  // The generator's first draws are the shuffles made here. With halfHealthStun, units are stunned when they lose half
  // of their health.
  BattleConfig(const Db::Data& data, const Db::CustomSettings& settings, int seed, bool halfHealthStun = false);

  // A mission against its scripted enemy.
  void InitScriptedBattle(const Usr::Data::UserInfo& user, const Db::Mission* mission,
                          const Db::MissionEnvSetup* envSetup);
  // Any other battle of the device's user, who as second player is the right summoner. The perks that the enemy's cards
  // are equipped with count only in a match of two devices, or when they are asked for.
  void InitPvpBattle(BattleModes mode, const std::string& arena, const Usr::Data::UserInfo& user,
                     const Usr::Data::UserInfo& enemy, bool asSecondPlayer, const Db::Mission* mission,
                     const Db::MissionEnvSetup* envSetup, bool withEnemyPerks = false);
  // Two other players' teams, for show.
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
  int StormCountdown = 0;  // Milliseconds until meteors fall.
  int StormPower = 0;      // The damage of a meteor.
  std::string BattleId;    // The mission, the live event or the opponent.
  std::string Arena;

private:
  using MapIconId = std::optional<std::string>;  // Of a battle on the map: what the AI's energy depends on.
  PlayerConfig ConfigureSummoner(const std::string& name, const Usr::Data::UserInfo& player, bool withPerks) const;
  PlayerConfig ConfigureEnemy(const Usr::Data::UserInfo& enemy, int league, const MapIconId& map, bool withPerks) const;
  std::shared_ptr<CharacterStats> CreateSummoner(const std::string& name, const std::string& id, int health,
                                                 int attack) const;
  std::shared_ptr<UnitStats> CreateCharacterAttackStats(int damage, int health) const;
  float GetEnemyEnergyRecharge(int league, const MapIconId& map = {}) const;
  void SetEnvironment(const Db::MissionEnvSetup* envSetup);
  void SetPvpStorm(int level1, int level2);
  void ShuffleTeams();
};

}  // namespace App::Battle
