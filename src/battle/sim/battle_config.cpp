/*
 * Fills in the settings of one battle: both summoners with their cards, the level, and the meteor
 * storm. After the constructor, one of the Init methods has to run, because the summoners have no
 * stats before that. MarkAsEventBattle may follow, and overwrites some of the results. Summoners
 * of real players go through ConfigureSummoner, and ConfigureEnemy then replaces their energy
 * settings with those of an AI. A scripted enemy is built directly from its mission instead.
 * Shuffles draw from the shared Rng, so their order affects the dealt cards.
 */
#include "battle/sim/battle_config.h"

#include <fmt/format.h>

#include <algorithm>
#include <limits>

#include "battle/sim/arithmetic.h"
#include "data/battle_rules.h"
#include "data/data.h"
#include "data/globals.h"

namespace App::Battle {

namespace {

// The league whose energy settings apply to AIs in demonstration battles. In live events, only its recharge speed is
// used, which is currently the same in all leagues.
constexpr int EventLeague = 3;

// Levels start at 1, so level 1 is at index 0. Level 0 becomes -1, which wraps to a huge size_t,
// so the single comparison rejects levels that are too low as well as too high.
const Db::UserLevelDefinition& GetLevelDefinition(const Usr::Data::UserInfo& player, const Db::Data& data) {
  auto index = size_t(player.LastKnownLevel - 1);
  if (index >= data.UserLevels.size()) {
    throw BattleConfigException(fmt::format("Player {} has level {}, but the game database defines only {} levels.",
                                            player.Id, player.LastKnownLevel, data.UserLevels.size()));
  }
  return data.UserLevels[index];
}

}  // namespace

BattleConfig::BattleConfig(const Db::Data& data, const Db::CustomSettings& settings, int seed, bool halfHealthStun)
    : Data(data),
      PrototypeSettings(settings),
      UnitStatsFactory(data, settings),
      GlobalParams(GlobalBattleParams::Create(data, settings, halfHealthStun)),
      Rng(seed) {}

void BattleConfig::InitScriptedBattle(const Usr::Data::UserInfo& user, const Db::Mission* mission,
                                      const Db::MissionEnvSetup* envSetup) {
  // These checks come before the first assignment, so a missing argument leaves the configuration
  // unchanged.
  if (!mission) throw BattleConfigException("CreatePveLevelConfig: mission is null");
  if (!envSetup) throw BattleConfigException("CreatePveLevelConfig: envSetup is null");
  if (!mission->EnemyTeam) throw BattleConfigException("CreatePveLevelConfig: enemyTeam is null");
  const Db::EnemyDefinition& enemy = *mission->EnemyTeam;
  Mode = BattleModes::Pve;
  SetEnvironment(envSetup);
  // Has to come after SetEnvironment, which replaces the whole Level and would reset these three
  // fields.
  Level.MissionId = mission->Id;
  Level.Difficulty = enemy.Level;
  Level.SpawnPressure = enemy.SpawnPressure;

  Player = ConfigureSummoner(std::string(Db::Globals::SummonerMale), user, true);
  // In the first missions, the cards are always dealt in the same order.
  bool isOnboarding = mission->League == 0 || (mission->League == 1 && mission->Order == 1);
  if (GlobalParams->RandomDecks && !isOnboarding) BattleRandomUtis::Shuffle(Player.Team, Rng);

  // Only the attack is scaled by level here. The health is used as it is in the definition. Ties
  // are rounded to even: a power of 1.5 and a scaled attack of 101 give 151.5, which becomes 152.
  float attack = enemy.ProjectilePower * float(Data.Utils.ScaleCharacterAttack(enemy.Level));
  Enemy.Stats = CreateSummoner(enemy.Name, enemy.SkinId, enemy.Health, Round(attack));
  // CreateSummoner has filled in a human player's energy settings, so they are replaced with the
  // AI's.
  Enemy.Stats->EnergyRechargeSpeed = GetEnemyEnergyRecharge(mission->League, mission->MapIcon);
  Enemy.Stats->InitialEnergy = Data.Utils.GetInitialAIEnergy(mission->League);
  // Points into Data instead of holding a copy, so Data has to outlive this configuration.
  Enemy.AISetup = &Data.AiDb.Definitions[Data.AiDb.Missions[mission->Id].PatternId];
  Enemy.Team.clear();
  // Despite its name, SpawnPressure scales the units' attack and health.
  for (const auto& unit : enemy.Units) {
    Enemy.Team.push_back(UnitStatsFactory.CreateEnemyUnit(unit, enemy.SpawnPressure));
  }

  BattleId = mission->Id;
  if (PrototypeSettings.DamageCounter->Enabled || PrototypeSettings.HunterCounter->Enabled) {
    // These battles are about the score, so they have no meteor storm.
    StormCountdown = std::numeric_limits<int>::max();
  } else {
    // The mission's timer is in seconds: 90 becomes 90000 milliseconds.
    StormCountdown = mission->EnrageTimer * 1000;
    StormPower = Data.Utils.ScaleSkillAttack(enemy.Level, GlobalParams->MeteorPowerCoef, "Common");
  }
}

void BattleConfig::InitPvpBattle(BattleModes mode, const std::string& arena, const Usr::Data::UserInfo& user,
                                 const Usr::Data::UserInfo& enemy, bool asSecondPlayer, const Db::Mission* mission,
                                 const Db::MissionEnvSetup* envSetup, bool withEnemyPerks) {
  // Needed even if the battle isn't on the map, because the mission's league determines the
  // enemy's energy settings.
  if (!mission) throw BattleConfigException("CreatePvpLevelConfig: mission is null");
  bool isOnMap = arena == Data.Globals.MapArena;
  Mode = mode;
  Arena = arena;
  AsSecondPlayer = asSecondPlayer;
  SetEnvironment(envSetup);
  // Other battles keep the environment's mission ID, which SetEnvironment has just stored.
  if (isOnMap) Level.MissionId = mission->Id;
  // Two players on one device play their cards with keys. Each key is assigned to one card, so the hand can't change.
  if (mode == BattleModes::Hotseat) GlobalParams->RandomDecks = UnitStatsFactory.HasRandomDecks = false;

  Player = ConfigureSummoner(std::string(Db::Globals::SummonerMale), user, true);
  // In a real-time match, both devices have to create the cards with the same perks.
  Enemy = ConfigureEnemy(enemy, mission->League, isOnMap ? MapIconId(mission->MapIcon) : MapIconId(),
                         withEnemyPerks || mode == BattleModes::Sync);
  if (mode == BattleModes::Hotseat) {  // There is no AI, so both sides get a human player's energy settings.
    Enemy.Stats->EnergyRechargeSpeed = Player.Stats->EnergyRechargeSpeed;
    Enemy.Stats->InitialEnergy = Player.Stats->InitialEnergy;
  }
  // Has no effect in hotseat mode, because RandomDecks was switched off above.
  ShuffleTeams();
  if (asSecondPlayer) std::swap(Player, Enemy);  // `Player` is always the summoner on the left.
  BattleId = isOnMap ? mission->Id : enemy.Key;
  SetPvpStorm(user.LastKnownLevel, enemy.LastKnownLevel);
}

// Treats both sides as AI opponents, without equipped perks or a map icon bonus. Doesn't set Mode,
// which keeps its previous value.
void BattleConfig::InitAutoBattle(const std::string& arena, const Usr::Data::UserInfo& player1,
                                  const Usr::Data::UserInfo& player2, const Db::MissionEnvSetup* envSetup) {
  Arena = arena;
  SetEnvironment(envSetup);
  Player = ConfigureEnemy(player1, EventLeague, {}, false);
  Enemy = ConfigureEnemy(player2, EventLeague, {}, false);
  ShuffleTeams();
  BattleId = player1.Key + "|" + player2.Key;
  SetPvpStorm(player1.LastKnownLevel, player2.LastKnownLevel);
}

// Call this after an Init method, because it needs Enemy.Stats and replaces the battle ID and
// arena set there. No map icon is passed, so the enemy's energy recharges without a bonus.
void BattleConfig::MarkAsEventBattle(const std::string& eventId) {
  BattleId = eventId;
  Arena = Db::Globals::EVENT;
  Enemy.Stats->EnergyRechargeSpeed = GetEnemyEnergyRecharge(EventLeague);
}

PlayerConfig BattleConfig::ConfigureSummoner(const std::string& name, const Usr::Data::UserInfo& player,
                                             bool withPerks) const {
  // Throws if the player's level isn't in the database. The multiplier affects only the health,
  // not the attack.
  float health = PrototypeSettings.SummonerDefense->HealthMultiplier * float(GetLevelDefinition(player, Data).Health);
  PlayerConfig config;
  config.Stats = CreateSummoner(name, player.Customization.BodyId, Round(health),
                                Data.Utils.ScaleCharacterAttack(player.LastKnownLevel));
  config.Stats->SpriteOptions = player.Customization.SpriteOptions;
  for (const Usr::Data::PublicUnit& card : player.Units) {
    // Entries without an ID are skipped and later cards move up, so the team can be smaller than
    // player.Units.
    if (!card.Id.empty()) config.Team.push_back(UnitStatsFactory.CreateUnit(card, withPerks));
  }
  return config;
}

PlayerConfig BattleConfig::ConfigureEnemy(const Usr::Data::UserInfo& enemy, int league, const MapIconId& mapIcon,
                                          bool withPerks) const {
  PlayerConfig config = ConfigureSummoner("enemySummoner", enemy, withPerks);
  config.Stats->EnergyRechargeSpeed = GetEnemyEnergyRecharge(league, mapIcon);
  config.Stats->InitialEnergy = Data.Utils.GetInitialAIEnergy(league);
  // The division drops the remainder: a team power of 950 with a step of 200 gives tier 4, unless
  // the maximum is lower. A step of 0 counts as 1, which avoids a division by zero. WeightedAIGen1
  // waits less at higher tiers.
  config.Stats->PvpTier =
      std::min(CharacterStats::MaxPvpTier, enemy.TeamPower / std::max(1, Data.Globals.AITeamPowerStep));
  return config;
}

// Uses the energy settings of a human player. Callers that create an AI opponent overwrite the
// recharge speed and initial energy afterwards.
std::shared_ptr<CharacterStats> BattleConfig::CreateSummoner(const std::string& name, const std::string& id, int health,
                                                             int attack) const {
  auto stats = std::make_shared<CharacterStats>();
  stats->Name = name;
  stats->Id = id;
  stats->Health = health;
  stats->MaxEnergy = Round(GlobalParams->EnergyMax);
  stats->EnergyRechargeSpeed = GlobalParams->EnergyRechargeSpeedMs;
  stats->InitialEnergy = Round(GlobalParams->InitialEnergyAmount);
  stats->AttackStats = CreateCharacterAttackStats(attack, health);
  return stats;
}

// Describes the summoner's own attack in the form of unit stats. Returns null if summoner attacks
// are disabled, so AttackStats can be null.
std::shared_ptr<UnitStats> BattleConfig::CreateCharacterAttackStats(int damage, int health) const {
  const Db::SummonerAttacks& attacks = *PrototypeSettings.SummonerAttacks;
  if (!attacks.Enabled) return nullptr;
  auto stats = std::make_shared<UnitStats>();
  stats->Id = "Shaman1";  // Only appears in logs.
  stats->Attack = damage;
  stats->Health = health;
  stats->Range = attacks.Range;
  stats->Ranged = true;
  // Converts from seconds to milliseconds: speeds are divided by 1000, and durations are
  // multiplied. Despite its name, AttackSpeed is a duration, so 1.5 gives a cooldown of 1500.
  stats->ProjectileSpeed = attacks.ProjectileSpeed / 1000.0F;
  stats->AttackCooldown = Round(attacks.AttackSpeed * 1000.0F);
  stats->AttackTiming = Round(attacks.AttackTiming * 1000.0F);
  stats->AttackTimingEnd = Round(attacks.AttackTimingEnd * 1000.0F);
  stats->Splash = attacks.SplashRange > 0;
  stats->SplashRange = attacks.SplashRange;
  return stats;
}

// No icon means no multiplier at all, whereas an icon other than the two chests still gets the
// regular one.
float BattleConfig::GetEnemyEnergyRecharge(int league, const MapIconId& mapIcon) const {
  float regularSpeed = Data.Utils.GetAiEnergyFlow(league);
  if (!mapIcon) return regularSpeed;
  if (*mapIcon == "Silverchest") return regularSpeed * Data.Globals.EnergyRechargeSilverBonus;
  if (*mapIcon == "Goldenchest") return regularSpeed * Data.Globals.EnergyRechargeGoldenBonus;
  return regularSpeed * Data.Globals.EnergyRechargeRegularBonus;
}

// Overwrites every field of Level, including Difficulty and SpawnPressure, which become 0. Callers
// therefore set their own values afterwards.
void BattleConfig::SetEnvironment(const Db::MissionEnvSetup* envSetup) {
  if (!envSetup) throw BattleConfigException("CreatePvpLevelConfig: envSetup is null");
  Level = {.MissionId = envSetup->EnvMissionId,  // Some callers replace this with the mission's ID.
           .EnvMissionId = envSetup->EnvMissionId,
           .EnvironmentId = envSetup->EnvironmentId,
           .Distance = envSetup->Length};
}

void BattleConfig::SetPvpStorm(int level1, int level2) {
  // Unlike a mission's EnrageTimer, this value is already in milliseconds.
  StormCountdown = GlobalParams->PvpEnrageTimer;
  // Uses the average level, rounded down: levels 4 and 7 give 5. The order of the two levels
  // doesn't matter.
  StormPower = Data.Utils.ScaleSkillAttack((level1 + level2) / 2, GlobalParams->MeteorPowerCoef, "Common");
}

// Both shuffles use the same generator, so the order of the enemy's cards also depends on the
// numbers drawn for the player's team.
void BattleConfig::ShuffleTeams() {
  if (!GlobalParams->RandomDecks) return;
  BattleRandomUtis::Shuffle(Player.Team, Rng);
  BattleRandomUtis::Shuffle(Enemy.Team, Rng);
}

}  // namespace App::Battle
