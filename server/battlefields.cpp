#include "server/battlefields.h"

#include "base/text.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "net/net_actions.h"

// Chooses battlefields, and evaluates battle records.
namespace Server {

using Battle::MissionRecordData;

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId) {
  const Db::EnvDefinition* environment = data.Env.MissionEnvironments.Find(missionId);
  const Db::Mission* mission = data.Missions.Find(missionId);
  // These defaults are for missions without a battlefield or a length of their own.
  Db::MissionEnvSetup setup{.EnvironmentId = "Env_01_a_forest", .EnvMissionId = missionId, .Length = 17};
  if (environment && !environment->Environment.empty()) setup.EnvironmentId = environment->Environment;
  if (environment && environment->Length > 0) setup.Length = environment->Length;
  else if (mission && mission->Length > 0) setup.Length = mission->Length;
  return setup;
}

std::string PickBattlefield(RequestContext& context) {
  constexpr size_t rememberedCount = 3;
  auto& recentEnvironments = context.Account.RecentBattlefields;
  std::vector<std::string> suitable, candidates;
  for (const auto& [id, environment] : context.Data.Env.MissionEnvironments) {
    const Db::Mission* mission = context.Data.Missions.Find(id);
    // Battlefields with a boss aren't used, because they play the boss's music.
    bool hasBoss = mission && mission->EnemyTeam && mission->EnemyTeam->Boss;
    bool isOnMap = mission && mission->League >= 1;
    bool showsBothSummoners = environment.CameraStartPosition == Db::CameraStartPosition::Center;
    if (!isOnMap || hasBoss || !showsBothSummoners) continue;
    suitable.push_back(id);
    if (std::ranges::count(recentEnvironments, environment.Environment) == 0) candidates.push_back(id);
  }
  if (suitable.empty()) return context.Data.Missions.Empty() ? "" : context.Data.Missions.begin()->first;
  if (candidates.empty()) {  // All suitable battlefields use a recent environment.
    recentEnvironments.clear();
    candidates = suitable;
  }
  const std::string& chosen = candidates[size_t(context.Roll(0, int(candidates.size()) - 1))];
  recentEnvironments.push_back(context.Data.Env.MissionEnvironments[chosen].Environment);
  if (recentEnvironments.size() > rememberedCount) recentEnvironments.erase(recentEnvironments.begin());
  return chosen;
}

// Returns how many crowns one side has won: one for each threshold that the opposing summoner's health has fallen to.
// The thresholds are fractions of full health.
static std::ptrdiff_t CountCrowns(const MissionRecordData& record, const std::vector<float>& thresholds,
                                  Battle::CombatSide opponent) {
  using enum Battle::MissionRecordEventTypes;
  float health = 0, damage = 0;
  int summonerEntity = -1;
  for (const Battle::MissionRecordEvent& event : record.Events) {
    auto amount = float(std::atoi(event.Value.c_str()));
    if (event.EventType == PlayerSpawn && event.Side == opponent) {
      summonerEntity = event.Entity;
      health = amount;
    } else if (event.EventType == HealthDamage && event.Entity == summonerEntity) {
      damage += amount;
    }
  }
  // If the record doesn't contain the summoner, `health` is 0, which would count as below all thresholds.
  if (damage <= 0) return 0;
  return std::ranges::count_if(thresholds, [&](float threshold) { return threshold * health >= health - damage; });
}

bool IsWon(const MissionRecordData& record, const Db::CustomSettings& rules) {
  using enum Battle::MissionRecordEventTypes;
  if (record.Events.empty()) return false;
  const Battle::MissionRecordEvent& lastEvent = record.Events.back();
  if (lastEvent.EventType == PlayerDeath) return lastEvent.Side == Battle::CombatSide::Enemy;
  bool hasCrowns = rules.BattleEggs && rules.BattleEggs->Enabled && rules.TimePhases;
  if (lastEvent.EventType != TimeOut || !hasCrowns) return false;

  // The time is up, so the side with more crowns wins.
  const auto& thresholds = rules.TimePhases->Crowns;
  return CountCrowns(record, thresholds, Battle::CombatSide::Enemy) >
         CountCrowns(record, thresholds, Battle::CombatSide::Player);
}

void CheckSignature(const RequestContext& context, const MissionRecordData& record, const std::string& signature) {
  // The game signs battle records with the tokens from the game database.
  auto isSignedBy = [&](const std::string& tokens) { return Net::NetActions::MushBattle(record, tokens) == signature; };
  std::optional<std::string> oldTokens;  // Set if the device still uses an older game database.
  if (!context.OldWorldVersion.empty()) oldTokens = context.Store.Read("tokens", context.OldWorldVersion);
  std::string currentTokens = Extensions::JoinToString(context.Data.Tokens, "");
  bool isValid = isSignedBy(currentTokens) || (oldTokens && isSignedBy(*oldTokens));
  if (!isValid) throw InvalidRequest("Invalid/The signature of the battle record is wrong");
}

void CountBattleEvents(RequestContext& context, const MissionRecordData& record) {
  using enum Battle::MissionRecordEventTypes;
  for (const Battle::MissionRecordEvent& event : record.Events) {
    const Db::UnitDefinition* unit = context.Data.Units.Find(event.Value);
    if (!unit) continue;
    if (event.EventType == CardUsed && event.Side == Battle::CombatSide::Player && unit->UnitType == "Spell") {
      const Db::SpellDefinition* spell = context.Data.Spells.Find(unit->Id);
      context.CountForQuests(Tasks::useSpell, 1, {unit->Id, unit->Speciality, spell ? spell->Type : ""});
    }
    if (event.EventType != UnitDeath || event.Side != Battle::CombatSide::Enemy) continue;
    context.Profile.Progress.MinionsKilled++;
    context.CountForQuests(Tasks::killedMinion, 1, {unit->Id});
    context.CountForQuests(Tasks::killedMinionType, 1, {unit->UnitType});
    context.CountForQuests(Tasks::killedMinionInFaction, 1, {unit->Faction});
    // The parameter of these tasks is "true" if they count ranged units, and "false" if they count all others.
    context.CountForQuests(Tasks::killedMinionRanged, 1,
                           [&](const std::string& param) { return (param == "true") == unit->Ranged; });
  }
}

void CountVictory(RequestContext& context, Venue venue, const std::string& mission) {
  if (venue == Venue::Arena) context.CountForQuests(Tasks::wonMissionPVP);
  if (venue == Venue::Map) {
    context.CountForQuests(Tasks::wonMissionPVE, 1, {mission});
    context.CountForQuests(Tasks::winSnakeMathcesInRow);
  }
  constexpr Tasks taskTypes[] = {Tasks::winMatchWithCommon, Tasks::winMatchWithRare, Tasks::winMatchWithEpic,
                                 Tasks::winMatchWithLegendary, Tasks::winMatchWithUltimate};
  int cardsByRarity[std::size(taskTypes)] = {};
  for (const Usr::Data::CardInfo* card : context.User.CurrentTeam()) {
    if (card) cardsByRarity[Db::RarityIndex(card->Definition().Rarity)]++;
  }
  // The parameter of these tasks is the number of cards of this rarity that the team must contain.
  for (size_t rarity = 0; rarity < std::size(taskTypes); rarity++) {
    context.CountForQuests(taskTypes[rarity], 1, [&](const std::string& param) {
      return cardsByRarity[rarity] >= std::max(1, std::atoi(param.c_str()));
    });
  }
}

}  // namespace Server
