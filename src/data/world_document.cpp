/*
 * Turns the text of a world document into the finished game database. The factory parses the text,
 * applies the A/B mapping if there is one, reads the records and then runs the conversion, which
 * fills the final tables from the source tables and clears the latter at the end. The steps depend
 * on their order: units need the globals, and keywords need the units. References that can't be
 * resolved throw, and the factory logs the error and passes it on, so callers never get a
 * half-converted world.
 */
#include "data/world_document.h"

#include <algorithm>
#include <cmath>

#include "base/digest.h"
#include "base/logging.h"
#include "base/numbers.h"
#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/shop_records.h"

namespace App::Db {

namespace {

constexpr int DefaultMissionLength = 17;
constexpr std::string_view DefaultEnvironment = "Env_01_a_forest";
// Missions without an entry of their own in AiDb.Missions get the enemy team of this one.
constexpr std::string_view MissionWithFallbackEnemy = "l00_t00_tut1001";
// The time from the start of an attack to its hit, as a fraction of the time from one attack to the next. For units
// that aren't in TimingDb::AttackTimings.
constexpr float DefaultHitTiming = 0.3f;

[[noreturn]] void Fail(std::string_view table, std::string_view id, const std::string& what) {
  throw Error(std::string(table) + "." + std::string(id) + ": " + what);
}

}  // namespace

// Some members may only be missing if the tables that need them are empty.
void WorldDocument::AfterRead(JsonView json) {
  // Only null counts as missing, so a table that is present but empty passes.
  auto require = [&](std::string_view member, bool isRequired) {
    if (isRequired && json[member].IsNull()) throw JsonError("the member \"" + std::string(member) + "\" is missing");
  };
  require("MinionPerks", !Minions.Empty());
  require("TimingDb", !Minions.Empty());
  require("UserHealth", !UserLevels.empty());
  require("Env", !MapMissions.Empty() || !PvpMissions.Empty() || !LiveOpsMissions.Empty());
  // PvP missions don't count here, because ConvertMissions looks up no enemy team for them.
  require("Ai", !MapMissions.Empty() || !LiveOpsMissions.Empty());
}

// May run only once per document: it appends to Tokens and moves data out of the source tables. A
// signature of odd length ends in a one-character token, so "a1b2c" gives "a1", "b2" and "c".
void WorldDocument::Convert(std::string_view signature) {
  // `Tokens` contains the signature, split into two-character strings. It is the key for signing battle records.
  for (size_t i = 0; i < signature.size(); i += 2) Tokens.emplace_back(signature.substr(i, 2));
  SetGlobals(Db::Globals(Settings));
  ConvertUnits();
  ConvertUserLevels();
  ConvertMissions();
  ConvertStats();
  ConvertLeagues();
  ConvertKeywords();
  ConvertRules();
  // The document contains seconds, but the game needs milliseconds.
  for (auto& [id, event] : LiveOpsEvents) event.StaminaReplenish = Truncate(event.StaminaReplenish * 1000.0);
  // The cast limits the assignment to the WorldSources part, so the converted tables in Data stay.
  static_cast<WorldSources&>(*this) = {};  // Releases the tables that were only needed for the conversion.
}

void WorldDocument::ConvertUnits() {
  Units.Reserve(Minions.Size());
  for (auto& [key, minion] : Minions) {
    UnitDefinition& unit = Units.GetOrAdd(minion.Id);
    unit = std::move(minion);
    unit.PrototypeId = unit.Id;
    if (const auto* perks = MinionPerks.Find(unit.Id)) unit.Perks = *perks;
    // Rounding comes before the test for splash: a range of 0.5 becomes 0 and gives no splash,
    // while 1.5 becomes 2.
    unit.SplashRange = float(RoundHalfToEven(unit.SplashRange));
    unit.Splash = unit.SplashRange > 0;
    // Must follow the assignment of the perks from MinionPerks, which would overwrite this one.
    if (unit.Splash) unit.Perks.insert(unit.Perks.begin(), {.Perk = "Cleave", .Star = 1});
    unit.MovementSpeed *= Globals.MinionBaseMovemementSpeed();

    // AttackSpeedCoef is the time from one attack to the next. AttackSpeed is the part before the hit.
    const float* hitTime = TimingDb.AttackTimings.Find(unit.Id);
    const float* attackDuration = TimingDb.AttackDurations.Find(unit.Id);
    // Without measured timings, an AttackSpeedCoef of 2 gives a hit after 0.6, a duration of 2 and
    // a cooldown of 1.4. A measured hit time longer than AttackSpeedCoef gives a cooldown of 0.
    unit.AttackSpeed = hitTime ? *hitTime : unit.AttackSpeedCoef * DefaultHitTiming;
    unit.AttackDuration = attackDuration ? *attackDuration : unit.AttackSpeedCoef;
    unit.AttackCooldown = std::max(0.0f, unit.AttackSpeedCoef - unit.AttackSpeed);
  }
}

void WorldDocument::ConvertUserLevels() {
  // Three levels need at least four entries. Further entries are ignored, and without levels any
  // number passes.
  if (UserHealth.size() <= UserLevels.size() && !UserLevels.empty()) {
    throw Error("UserHealth: expected " + std::to_string(UserLevels.size() + 1) +
                " entries, one more than there are levels in UserProgression, found " +
                std::to_string(UserHealth.size()));
  }
  // The first entry of UserHealth isn't used.
  for (size_t i = 0; i < UserLevels.size(); i++) UserLevels[i].Health = UserHealth[i + 1];
}

void WorldDocument::ConvertMissions() {
  for (auto& [id, mission] : MapMissions) {
    // AddMission takes only the Mission part of a MapMission, so Type has to be evaluated here or
    // it is lost.
    MissionTypes type = mission.IsCamp() ? MissionTypes::MapCamp : MissionTypes::MapMain;
    const EnemyDefinition* enemy = GetEnemyTeamFromAI(mission.Id);  // Must be found before the mission is moved.
    AddMission(id, std::move(mission), type).EnemyTeam = enemy;
  }
  for (auto& [id, mission] : PvpMissions) AddMission(id, std::move(mission), MissionTypes::MapPvp);
  for (const auto& [event, missions] : LiveOpsMissions) {
    for (const EventMission& source : missions) {
      Mission mission;
      mission.Order = source.Order;
      mission.MapIcon = source.Type;
      mission.TeamPower = source.TeamPower;
      mission.MaxTeamPower = source.MaxTeamPower;
      mission.CustomSetings = source.CustomSetings;
      AddMission(source.Id, std::move(mission), MissionTypes::Event).EnemyTeam = GetEnemyTeamFromAI(source.Id);
    }
  }
}

// Id, type, environment and length are set here whatever the source contained. Callers set
// EnemyTeam through the returned reference.
Mission& WorldDocument::AddMission(std::string_view id, Mission&& source, MissionTypes type) {
  const EnvDefinition* environment = Env.MissionEnvironments.Find(id);
  Mission& mission = Missions.Set(id, std::move(source));
  mission.Id = id;
  mission.MissionType = type;
  mission.EnvironmentId = environment ? environment->Environment : DefaultEnvironment;
  mission.Length = GetLevelLength(environment);
  return mission;
}

// For an environment of length 12, the result is 12 while random decks are disabled. If they are
// enabled, an override of 9 gives 9, and an override of 0 means none and gives 17.
int WorldDocument::GetLevelLength(const EnvDefinition* environment) const {
  if (!environment) return DefaultMissionLength;
  if (!RandomDecks.Enabled) return environment->Length;
  return RandomDecks.OverrideLevelLength ? RandomDecks.OverrideLevelLength : DefaultMissionLength;
}

// The result points into AiDb, which isn't among the tables that Convert clears. Changing
// AiDb.Definitions afterwards could leave missions with dangling pointers.
const EnemyDefinition* WorldDocument::GetEnemyTeamFromAI(std::string_view missionId) const {
  const AI::ScriptedAIMission* mission = AiDb.Missions.Find(missionId);
  if (!mission) mission = AiDb.Missions.Find(MissionWithFallbackEnemy);
  if (!mission)
    Fail("Ai.Missions", missionId,
         "expected an enemy for this mission or for " + std::string(MissionWithFallbackEnemy));
  const AI::ScriptedAIPattern* pattern = AiDb.Definitions.Find(mission->PatternId);
  if (!pattern)
    Fail("Ai.Missions", missionId, "there is no behaviour \"" + mission->PatternId + "\" in Ai.Definitions");
  return &pattern->EnemyTeam;
}

void WorldDocument::ConvertStats() {
  for (std::string_view rarity : Rarities) {
    // Moves the column out of Progression, so each can be taken only once. A missing column gives
    // an empty list rather than an error.
    auto takeColumn = [&](const char* name) {
      std::vector<int>* column = Progression.Find(std::string(rarity) + name);
      return column ? std::move(*column) : std::vector<int>();
    };
    UnitStats.Progressions.Set(rarity, {.Copies = takeColumn("Copies"),
                                        .SC = takeColumn("SC"),
                                        .Damage = takeColumn("Damage"),
                                        .HP = takeColumn("HP"),
                                        .Evo = takeColumn("Evo"),
                                        .XpGain = takeColumn("Xp")});
  }
}

void WorldDocument::ConvertLeagues() {
  for (LeagueDefinition& league : AllLeagues) Leagues.GetOrAdd(league.Arena).push_back(std::move(league));
  // Leagues of an arena with the same Start keep their order from the document.
  for (auto& [arena, leagues] : Leagues) std::ranges::stable_sort(leagues, {}, &LeagueDefinition::Start);
}

// A unit's keywords are those whose lists contain it, followed by its type. Each type also becomes a keyword that lists
// all units of that type.
void WorldDocument::ConvertKeywords() {
  // Must finish before the types are added to Keywords below, or units would get their type twice.
  for (const auto& [keyword, ids] : Keywords) {
    for (const std::string& id : ids) {
      UnitDefinition* unit = Units.Find(id);
      if (!unit) Fail("Keywords", keyword, "there is no unit \"" + id + "\" in Minions");
      unit->Keywords.push_back(keyword);
    }
  }
  for (auto& [id, unit] : Units) {
    if (unit.UnitType.empty()) Fail("Minions", id, "the member \"Type\" is missing");
    unit.Keywords.push_back(unit.UnitType);
    Keywords.GetOrAdd(unit.UnitType).push_back(id);
  }
}

// Only the default set is rebuilt on top of CreateEmpty. The other sets stay as they were read.
void WorldDocument::ConvertRules() {
  Db::CustomSettings* defaultRules = CustomSettings.Find(Db::CustomSettings::Default);
  if (!defaultRules) throw Error("CustomSettings: the set \"default\" is missing");
  *defaultRules = Db::CustomSettings::CreateEmpty().Combine(*defaultRules);
}

void WorldDocument::Read(JsonView document, const ReadOptions& options) { ReadRecord(*this, document, options); }

std::unique_ptr<const Data> JSONDataFactory::Create(std::string_view worldDocument,
                                                    const ABDbMapping& abDbMapping) const {
  try {
    auto world = std::make_unique<WorldDocument>();
    Json document = Json::Parse(worldDocument, "world document");
    if (!abDbMapping.empty()) document = ApplyABDbMapping(document, abDbMapping);
    world->Read(document, worldReadOptions);
    // The token is computed from the text as received, not from the mapped document, so the A/B
    // mapping doesn't affect the key.
    world->Convert(HmacSHA1::CreateToken(worldDocument, Id));
    return world;
  } catch (std::exception& error) {
    Dbg::Logging::Get("default").Error(error.what());
    throw;
  }
}

}  // namespace App::Db
