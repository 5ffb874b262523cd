#include "server/battlefields.h"

#include "base/text.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "net/net_actions.h"

// Chooses battlefields, and evaluates the records of battles.
namespace Server {

using Battle::MissionRecordData;

Db::MissionEnvSetup EnvironmentOf(const Db::Data& data, const std::string& missionId) {
  const Db::EnvDefinition* place = data.Env.MissionEnvironments.Find(missionId);
  const Db::Mission* mission = data.Missions.Find(missionId);
  return {.EnvironmentId = place && !place->Environment.empty() ? place->Environment : "Env_01_a_forest",
          .EnvMissionId = missionId,
          .Length = place && place->Length > 0       ? place->Length
                    : mission && mission->Length > 0 ? mission->Length
                                                     : 17};
}

std::string PickBattlefield(RequestContext& context) {
  constexpr size_t remembered = 3;
  auto& last = context.Account.RecentBattlefields;
  std::vector<std::string> all, others;
  for (const auto& [id, place] : context.Data.Env.MissionEnvironments) {
    const Db::Mission* mission = context.Data.Missions.Find(id);
    // The boss's music belongs to the battlefield.
    bool hasBoss = mission && mission->EnemyTeam && mission->EnemyTeam->Boss;
    bool showsBoth = place.CameraStartPosition == Db::CameraStartPosition::Center;
    if (!mission || mission->League < 1 || hasBoss || !showsBoth) continue;
    all.push_back(id);
    if (std::ranges::count(last, place.Environment) == 0) others.push_back(id);
  }
  if (all.empty()) return context.Data.Missions.Empty() ? "" : context.Data.Missions.begin()->first;
  if (others.empty()) {
    last.clear();
    others = all;
  }
  const std::string& found = others[size_t(context.Roll(0, int(others.size()) - 1))];
  last.push_back(context.Data.Env.MissionEnvironments[found].Environment);
  if (last.size() > remembered) last.erase(last.begin());
  return found;
}

bool IsWon(const MissionRecordData& record, const Db::CustomSettings& rules) {
  using enum Battle::MissionRecordEventTypes;
  if (record.Events.empty()) return false;
  const Battle::MissionRecordEvent& last = record.Events.back();
  if (last.EventType == PlayerDeath) return last.Side == Battle::CombatSide::Enemy;
  if (last.EventType != TimeOut || !rules.BattleEggs || !rules.BattleEggs->Enabled || !rules.TimePhases) return false;

  // The time was up. A summoner gets a crown for each threshold that the other summoner's health has fallen to.
  auto crowns = [&](Battle::CombatSide against) {
    float health = 0, lost = 0;
    int summoner = -1;
    for (const Battle::MissionRecordEvent& event : record.Events) {
      auto amount = float(std::atoi(event.Value.c_str()));
      if (event.EventType == PlayerSpawn && event.Side == against) {
        summoner = event.Entity;
        health = amount;
      } else if (event.EventType == HealthDamage && event.Entity == summoner) {
        lost += amount;
      }
    }
    return std::ranges::count_if(rules.TimePhases->Crowns,
                                 [&](float mark) { return lost > 0 && mark * health >= health - lost; });
  };
  return crowns(Battle::CombatSide::Enemy) > crowns(Battle::CombatSide::Player);
}

void CheckSignature(const RequestContext& context, const MissionRecordData& record, const std::string& key) {
  auto isSignedBy = [&](const std::string& tokens) { return Net::NetActions::MushBattle(record, tokens) == key; };
  std::optional<std::string> earlier;  // Set if the game database has changed during the battle.
  if (!context.OldWorldVersion.empty()) earlier = context.Store.Read("tokens", context.OldWorldVersion);
  if (!isSignedBy(Extensions::JoinToString(context.Data.Tokens, "")) && !(earlier && isSignedBy(*earlier)))
    throw InvalidRequest("Invalid/The battle's record isn't signed by this game");
}

void CountBattleEvents(RequestContext& context, const MissionRecordData& record) {
  using enum Battle::MissionRecordEventTypes;
  for (const Battle::MissionRecordEvent& event : record.Events) {
    const Db::UnitDefinition* unit = context.Data.Units.Find(event.Value);
    if (!unit) continue;
    if (event.EventType == CardUsed && event.Side == Battle::CombatSide::Player && unit->UnitType == "Spell") {
      const Db::SpellDefinition* spell = context.Data.Spells.Find(unit->Id);
      context.Count(Tasks::useSpell, 1, {unit->Id, unit->Speciality, spell ? spell->Type : ""});
    }
    if (event.EventType != UnitDeath || event.Side != Battle::CombatSide::Enemy) continue;
    context.Profile.Progress.MinionsKilled++;
    context.Count(Tasks::killedMinion, 1, {unit->Id});
    context.Count(Tasks::killedMinionType, 1, {unit->UnitType});
    context.Count(Tasks::killedMinionInFaction, 1, {unit->Faction});
    context.Count(Tasks::killedMinionRanged, 1,
                  [&](const std::string& param) { return (param == "true") == unit->Ranged; });
  }
}

void CountVictory(RequestContext& context, Venue place, const std::string& mission) {
  if (place == Venue::Arena) context.Count(Tasks::wonMissionPVP);
  if (place == Venue::Map) {
    context.Count(Tasks::wonMissionPVE, 1, {mission});
    context.Count(Tasks::winSnakeMathcesInRow);
  }
  constexpr Tasks wins[] = {Tasks::winMatchWithCommon, Tasks::winMatchWithRare, Tasks::winMatchWithEpic,
                            Tasks::winMatchWithLegendary, Tasks::winMatchWithUltimate};
  int cards[std::size(wins)] = {};
  for (const Usr::Data::CardInfo* card : context.User.CurrentTeam()) {
    if (card) cards[Db::RarityIndex(card->Definition().Rarity)]++;
  }
  for (size_t rarity = 0; rarity < std::size(wins); rarity++) {
    context.Count(wins[rarity], 1,
                  [&](const std::string& param) { return cards[rarity] >= std::max(1, std::atoi(param.c_str())); });
  }
}

}  // namespace Server
