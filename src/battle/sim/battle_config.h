#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/error.h"
#include "battle/sim/battle_params.h"
#include "battle/sim/random.h"
#include "battle/sim/stats.h"
#include "battle/sim/unit_stats_factory.h"

namespace App::Db {
struct Mission;
struct MissionEnvSetup;
namespace AI {
struct ScriptedAIPattern;
}
}  // namespace App::Db

namespace App::Battle {

class BattleConfigException : public Error {
public:
  using Error::Error;
};

// Who goes into battle: the device's user, or somebody else by their public profile.
struct BattlePlayer {
  std::string Key;
  int Level = 1;
  int TeamPower = 0;
  std::string BodyId;
  Lib::DbDictionary<std::string, std::string> SpriteOptions;
  std::vector<BattleCard> Cards;
};

struct PlayerConfig {
  std::shared_ptr<CharacterStats> Stats;
  std::vector<std::shared_ptr<UnitStats>> Team;           // In the order of the hand.
  const Db::AI::ScriptedAIPattern* AISetup = nullptr;     // Of the enemy in a mission.
};

struct LevelConfig {
  std::string MissionId;
  std::string EnvMissionId;  // Whose environment is shown.
  std::string EnvironmentId;
  int Distance = 0;          // Between the summoners.
  int Difficulty = 0;        // The enemy team's level, in missions.
  float SpawnPressure = 0;
};

// Everything that one battle is built from. Make one for each battle: its records change while the battle runs.
// Player is the left summoner.
struct BattleConfig {
  // With halfHealthStun units are stunned when they lose half of their health.
  BattleConfig(const Db::Data& data, const Db::CustomSettings& settings, int seed, bool halfHealthStun = false);

  // A mission against its scripted enemy.
  void InitScriptedBattle(const BattlePlayer& user, const Db::Mission* mission, const Db::MissionEnvSetup* envSetup);
  // Any other battle of the device's user. As the second player the user is the right summoner.
  void InitPvpBattle(BattleModes mode, const std::string& arena, const BattlePlayer& user, const BattlePlayer& enemy,
                     bool asSecondPlayer, const Db::Mission* mission, const Db::MissionEnvSetup* envSetup);
  // Two other players' teams, for show.
  void InitAutoBattle(const std::string& arena, const BattlePlayer& player1, const BattlePlayer& player2,
                      const Db::MissionEnvSetup& envSetup);
  void MarkAsEventBattle(const std::string& eventId);

  const Db::Data& Data;
  std::shared_ptr<const Db::CustomSettings> PrototypeSettings;
  BattleRandom Rng;
  Battle::UnitStatsFactory UnitStatsFactory;
  std::shared_ptr<GlobalBattleParams> GlobalParams;

  BattleModes Mode = BattleModes::Validation;
  bool AsSecondPlayer = false;
  PlayerConfig Player;
  PlayerConfig Enemy;
  LevelConfig Level;
  int StormCountdown = 0;  // Milliseconds until meteors fall,
  int StormPower = 0;      // and their damage.
  std::string BattleId;
  std::string Arena;
  bool UseGen2AI = true;

private:
  PlayerConfig ConfigureUser(const BattlePlayer& user) const;
  PlayerConfig ConfigureEnemy(const BattlePlayer& enemy, int league, const std::string* mapClass, bool withPerks) const;
  PlayerConfig CreatePlayerConfig(const std::string& name, const BattlePlayer& player) const;
  std::shared_ptr<UnitStats> CreateCharacterAttackStats(int damage, int health) const;
  float GetEnemyEnergyRecharge(int league, const std::string* mapClass = nullptr) const;
};

}  // namespace App::Battle
