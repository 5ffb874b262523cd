#pragma once

#include <string>
#include <vector>

#include "data/data.h"

// The world document contains all of the game's data, such as cards, missions and prices. This file defines the format
// that the server sends it in, and the conversion to the game database.
namespace App::Db {

struct TimingDb {
  Lib::DbDictionary<std::string, float> AttackTimings;
  Lib::DbDictionary<std::string, float> AttackDurations;
  FIELDS(AttackTimings, AttackDurations)
};

struct MapMission : Mission {
  std::string Type;
  FIELDS_WITH_BASE(Mission, Type)

  bool IsCamp() const { return Type == "Boss" || Type == "MinorBoss"; }  // Camps are beside the path.
};

// Tables in the document that are only needed to compute other parts of the game database.
struct WorldSources {
  Data::Table<std::string> Settings;
  Data::Table<UnitDefinition> Minions;
  Data::Table<std::vector<UnitPerk>> MinionPerks;
  Db::TimingDb TimingDb;
  std::vector<int> UserHealth;  // The entry at index 1 is for level 1. The entry at index 0 isn't used.
  Data::Table<std::vector<int>> Progression;
  Data::Table<MapMission> MapMissions;
  Data::Table<Mission> PvpMissions;
  std::vector<LeagueDefinition> AllLeagues;
};

struct WorldDocument : Data, WorldSources {
  FIELDS_WITH_BASE(Data, Required("Globals", Settings), Required(Minions), MinionPerks, TimingDb, UserHealth,
                   Required("UnitStatsProgression", Progression), Required("Missions", MapMissions),
                   Required(PvpMissions), Required("Leagues", AllLeagues))
  void AfterRead(JsonView json);  // Throws a JsonError if a member that other members need is missing.

  // Implemented in the .cpp file, so that ReadRecord's templates, which are slow to compile, are only instantiated
  // once.
  void Read(JsonView document, const ReadOptions& options);
  void Convert(std::string_view signature);

private:
  void ConvertUnits();
  void ConvertUserLevels();
  void ConvertMissions();
  void ConvertStats();
  void ConvertLeagues();
  void ConvertKeywords();
  void ConvertRules();
  Mission& AddMission(std::string_view id, Mission&& source, MissionTypes type);
  int GetLevelLength(const EnvDefinition* environment) const;
  const EnemyDefinition* GetEnemyTeamFromAI(std::string_view missionId) const;
};

inline constexpr ReadOptions worldReadOptions = {.ShouldRoundIntegers = true};

}  // namespace App::Db
