#pragma once

#include <string>
#include <vector>

#include "base/fields.h"
#include "data/reward.h"

namespace App::Db {

// A mission's enemy summoner, and the summoner's cards. Missions with the same AI behaviour share one definition.
struct EnemyDefinition {
  struct EnemyUnit {
    enum class UnitClasses { Regular, Miniboss, Boss };

    std::string UnitId;
    int Level = 0;
    UnitClasses UnitClass = UnitClasses::Regular;
    float DamageModifier = 0;
    float HealthModifier = 0;
    int EnergyOverride = 0;  // 0 for no override, like the next three.
    int CooldownOverride = 0;
    float MovementSpeedOverride = 0;
    float WeightModifier = 0;
    std::vector<std::string> ExtraPerks;
    FIELDS(UnitId, Level, UnitClass, DamageModifier, HealthModifier, EnergyOverride, CooldownOverride,
           MovementSpeedOverride, WeightModifier, ExtraPerks)
  };

  std::string Name;  // The id of an EnemySummonerDefinition.
  std::string SkinId;
  bool Boss = false;
  std::vector<EnemyUnit> Units;
  int Health = 0;
  int Level = 0;
  float ProjectilePower = 0;
  float SpawnPressure = 0;
  FIELDS(Name, SkinId, Boss, Units, Health, Level, ProjectilePower, SpawnPressure)
};
ENUM_NAMES(EnemyDefinition::EnemyUnit::UnitClasses, Regular, Miniboss, Boss)

struct EnemySummonerDefinition {
  std::string Id;
  std::string Name;
  float HealthModifier = 0;
  bool Boss = false;
  std::string Ability1;
  std::string Ability2;
  std::string Ability3;
  FIELDS(Id, Name, HealthModifier, Boss, Ability1, Ability2, Ability3)
};

enum class MissionTypes { MapCamp, MapMain, MapPvp, Event };
ENUM_NAMES(MissionTypes, MapCamp, MapMain, MapPvp, Event)

struct Mission {
  std::string Id;
  MissionTypes MissionType = MissionTypes::MapCamp;  // Not in FIELDS: set by WorldDocument.

  int League = 0;  // The map league, 1-based. 0 for missions that aren't on the map.
  int Tier = 0;    // The region within the league, 1-based.
  int Order = 0;
  std::string PreviousMissionId;  // The mission that unlocks this one.
  std::string MapIcon;
  Db::Cost Cost;              // Not in FIELDS: always free.
  int Length = 0;             // The distance between the two summoners. Not in FIELDS: set by WorldDocument.
  std::string EnvironmentId;  // Not in FIELDS: set by WorldDocument.
  const EnemyDefinition* EnemyTeam = nullptr;  // Null for MapPvp: the opponent is another player's team.
  int EnrageTimer = 0;
  int TeamPower = 0;
  int MaxTeamPower = 0;
  std::string CustomSetings;  // Not used: the mission's id determines its battle rules.

  FIELDS(Id, League, Named("Region", Tier), Order, Named("UnlocksThrough", PreviousMissionId), MapIcon, EnrageTimer,
         TeamPower, MaxTeamPower, CustomSetings)
};

// A mission in a live event.
struct EventMission {
  std::string Id;
  int Order = 0;
  std::string Type;
  bool UseGenerator = false;  // True if the opponent is generated, false if it is scripted.
  int TeamPower = 0;
  int MaxTeamPower = 0;
  std::string CustomSetings;
  std::string ChestType;
  int SkipCostSC = 0;
  int SkipCostHC = 0;
  FIELDS(Id, Order, Type, UseGenerator, TeamPower, MaxTeamPower, CustomSetings, ChestType, SkipCostSC, SkipCostHC)
};

enum class CameraStartPosition { Center, Left };
ENUM_NAMES(CameraStartPosition, Center, Left)

// A mission's battlefield, and where the camera starts.
struct EnvDefinition {
  int Length = 0;
  std::string Environment;
  Db::CameraStartPosition CameraStartPosition = {};
  float CameraX = 0;
  FIELDS(Length, Environment, CameraStartPosition, CameraX)
};

// The battlefields of all missions.
struct EnvDb {
  Lib::DbDictionary<std::string, EnvDefinition> MissionEnvironments;
  FIELDS(MissionEnvironments)
};

// The battlefield for a single battle.
struct MissionEnvSetup {
  std::string EnvironmentId;
  std::string EnvMissionId;  // The mission that the battlefield belongs to.
  int Length = 0;
  FIELDS(Named("environment", EnvironmentId), Named("envMissionId", EnvMissionId), Named("envLength", Length))
};

struct ProgressTile {
  std::string MapId;
  std::string MapVariant;
  std::string TileQuestId;
  std::string SilverChest;
  std::string GoldenChest;
  // The 0-based index of the arena league that unlocks this map league. Only used in a league's first tile.
  int UnlockedInLeague = 0;
  FIELDS(MapId, MapVariant, TileQuestId, SilverChest, GoldenChest, UnlockedInLeague)
};

// The reward for finishing a map league.
struct MapLeagueRewards {
  std::string LastMission;
  std::string Reward;  // The id of a chest.
  std::string EmpowerBonus;
  std::string Icon;
  std::string Name;
  FIELDS(LastMission, Reward, EmpowerBonus, Icon, Name)
};

struct MissionRewards {
  std::string SpecialCardReward;
  std::string OneTimeCardReward;
  int OneTimeCardAmount = 0;
  int OneTimeSC = 0;
  int OneTimeHC = 0;
  FIELDS(SpecialCardReward, OneTimeCardReward, OneTimeCardAmount, OneTimeSC, OneTimeHC)
};

// A special chest for winning a mission for the first time.
struct MissionRewardOverride {
  std::string Overriden;
  int OverridenAmount = 0;
  FIELDS(Overriden, OverridenAmount)
};

// The experience gained by defeating another player.
struct PvpMissionReward {
  int SummonerXp = 0;
  int MinionXp = 0;
  FIELDS(SummonerXp, MinionXp)
};

// Defines when a tutorial starts: what triggers it, and which conditions must be met.
struct TutorialStep {
  std::string Id;
  std::string FlowID;
  std::string Trigger;
  int Order = 0;
  int Group = 0;
  std::string Condition1;
  std::string Condition2;
  std::string Condition3;
  bool Enabled = false;
  FIELDS(Id, FlowID, Trigger, Order, Group, Condition1, Condition2, Condition3, Enabled)
};

}  // namespace App::Db
