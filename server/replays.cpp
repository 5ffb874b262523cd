/*
 * Checks the results of battles by simulating them again on the server. StoreConditions saves in
 * the account what a battle starts with, and FinishBattle later takes it out, replays the reported
 * events under the same conditions and compares both outcomes. If the game claims more than the
 * replay shows, the contradiction is logged, and the result counts only if IsTolerated makes an
 * exception. Without stored conditions there is nothing to replay, so the reported result counts.
 * ReplayMatch does the same simulation for real-time matches, but takes all conditions from the
 * match itself.
 */
#include "server/replays.h"

#include <fmt/format.h>

#include "base/date.h"
#include "base/numbers.h"
#include "battle/scenario/replay.h"
#include "battle/sim/battle_logic.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/globals.h"
#include "engine/system/clock.h"
#include "server/clans.h"
#include "server/opponents.h"
#include "server/request_log.h"

namespace Server {

using Battle::MissionRecordData;
using Battle::MissionRecordEvent;

namespace {

int64_t UptimeMilliseconds() { return int64_t(Engine::Clock::RealSeconds() * 1000); }

// Returns whether the record is longer than the time since the battle began. That is impossible, unless tests run
// faster than real time.
bool IsTooLong(const RequestContext& context, const StartedBattle& battle, const MissionRecordData& record) {
  // In milliseconds. A record of 60,000 ms passes if 58,500 ms have gone by, because 60,000 isn't
  // above 60,500. After 57,000 ms it would be too long.
  constexpr int64_t tolerance = 2000;
  int64_t clockTime = context.Now - context.Account.BattleStartedAt;
  bool wasClockSetBack = clockTime < 0;
  // The check for an empty record must come before the call of back() below, which needs at least
  // one event.
  if (context.HasTools || wasClockSetBack || record.Events.empty()) return false;
  // If the clock was set back only a little, the server's uptime shows how much time has really passed.
  int64_t elapsedTime = std::max(clockTime, UptimeMilliseconds() - battle.Uptime);
  // The frame number comes from the game and can be large, so it is widened before the
  // multiplication.
  int64_t duration = int64_t{record.Events.back().Frame} * Battle::BattleLogic::FRAME_LIMIT_MS;
  return duration > elapsedTime + tolerance;
}

// Replays a battle. Returns nullopt if the server can't replay it. In that case, the result reported by the game
// counts, so a modified game mustn't be able to cause a nullopt.
std::optional<MissionRecordData> Replay(const RequestContext& context, const StartedBattle& battle,
                                        const MissionRecordData& record) {
  // Other data or another simulation could lead to a different outcome for an honest player, so
  // such battles can't be judged by a replay.
  bool wasUpdated = battle.World != context.Data.Version || battle.Simulation != Battle::SimulationVersion;
  if (wasUpdated) return std::nullopt;
  // An empty record is not the same as nullopt: FinishBattle rates it like any other replay, so a
  // report without a seed or with an impossible length has to compete with a battle in which
  // nothing happened.
  if (!Battle::SeedOf(record) || IsTooLong(context, battle, record)) return MissionRecordData();
  try {
    Db::CustomSettings rules = battle.Conditions.SelectRules(context.Data, &context.User);
    return Battle::Replay(battle.Conditions, context.Data, rules, record);
  } catch (const std::exception& error) {
    LogServerError("Can't replay a battle: " + HideTexts(error.what(), &context.Data));
    return std::nullopt;
  }
}

// The log must contain neither player names nor arbitrary strings from a modified game.

std::string Describe(const Db::Data& data, const Usr::Data::UserInfo& player) {
  std::string text = fmt::format("level {}", player.LastKnownLevel);
  for (const Usr::Data::PublicUnit& card : player.Units) {
    text += fmt::format(" {}/{}", card.Id, card.Level);
    // A known perk is written as "+" and its ID, an unknown one as "+?". A card A at level 3 with
    // the known perk B and an unknown one becomes " A/3+B+?".
    for (const std::string& perk : card.EquippedPerks) text += data.Perks.Contains(perk) ? "+" + perk : "+?";
  }
  return text;
}

std::string Describe(const Db::Data& data, const MissionRecordData& record, size_t index) {
  // LogContradiction passes an index just past the end if one record stops earlier than the other.
  if (index >= record.Events.size()) return "nothing";
  const MissionRecordEvent& event = record.Events[index];
  // The value is free text from the game, so it is only logged if it is the ID of a unit or a
  // number. Otherwise its place stays blank.
  bool isKnown = data.Units.Contains(event.Value) || ParseInt(event.Value);
  return fmt::format("{} {} of {} at {:.3f} in step {}", NameOf(event.EventType), isKnown ? event.Value : "",
                     event.Entity, event.Pos, event.Frame);
}

std::string DescribeUses(const MissionRecordData& record) {
  std::string text;
  float position = 0;
  for (const MissionRecordEvent& event : record.Events) {
    using enum Battle::MissionRecordEventTypes;
    if (event.Side != Battle::CombatSide::Player) continue;
    if (event.EventType == Ability) position = event.Pos;
    if (event.EventType == CardUsed || event.EventType == UnitSkillUsed)
      text += fmt::format(" {}:{}@{:.2f}", event.Frame, event.Entity, std::exchange(position, 0));
  }
  return text;
}

// Logs what is needed to find out why the replay differs.
void LogContradiction(const RequestContext& context, const Battle::BattleConditions& conditions,
                      const MissionRecordData& reported, const MissionRecordData& replayed) {
  auto isSame = [](const MissionRecordEvent& a, const MissionRecordEvent& b) {
    return WriteRecord(a).Write() == WriteRecord(b).Write();
  };
  // The index of the first event that differs. If the replay has 8 events and the report starts
  // with the same 8 but has 10, this is 8, and the replay's event is described as "nothing".
  auto difference = std::ranges::mismatch(reported.Events, replayed.Events, isSame).in1 - reported.Events.begin();
  std::optional<int> seed = Battle::SeedOf(reported);
  LogRefusal("The replay of a battle contradicts the game's result.",
             fmt::format("{} {} {} with length {}, seed {}, simulation {}, {} ms since the start. Event {} is {}, "
                         "but was reported as {}.",
                         NameOf(conditions.Mode), conditions.Mission, conditions.Event, conditions.Battlefield->Length,
                         seed ? std::to_string(*seed) : "missing", Battle::SimulationVersion,
                         context.Now - context.Account.BattleStartedAt, difference,
                         Describe(context.Data, replayed, size_t(difference)),
                         Describe(context.Data, reported, size_t(difference))));
  LogRefusal("Player in that battle:", Describe(context.Data, conditions.Player));
  if (conditions.Opponent) LogRefusal("Opponent in that battle:", Describe(context.Data, *conditions.Opponent));
  LogRefusal("Cards used in that battle, as STEP:CARD@POSITION:", DescribeUses(reported));
}

// Returns whether a result counts even though the replay contradicts it. Each player gets one such exception a week, so
// that honest players don't lose a victory because of a bug in the replay.
bool IsTolerated(RequestContext& context) {
  if (context.HasTools || context.ShouldAcceptAllResults) return true;
  int64_t& lastTime = context.Account.LastToleratedAt;
  // A time in the future, as after the clock was set back, doesn't count as recent, so it can't
  // block the exception for long. The time changes only when an exception is granted: after one on
  // day 0, a contradiction on day 3 is refused, and one on day 7 is tolerated again.
  bool wasRecent = lastTime <= context.Now && lastTime > context.Now - Week;
  if (!wasRecent) lastTime = context.Now;
  return !wasRecent;
}

}  // namespace

void CheckVersions(const RequestContext& context) {
  // An older game and an older server get different texts, because only in the first case does
  // updating the game help.
  if (context.SimulationVersion < Battle::SimulationVersion) throw OutdatedRequest("STR_OLD_CLIENT");
  if (context.SimulationVersion > Battle::SimulationVersion) throw OutdatedRequest("STR_MISSED_SERVER");
  if (!context.OldWorldVersion.empty()) throw OutdatedRequest("STR_WARNING_VERSION_CHANGED");
}

Usr::Data::UserInfo TakeOpponent(RequestContext& context, const std::string& venue, const std::string& missionId) {
  // The candidate is copied and stays in the account. FindOpponent is only called if there is none
  // for this venue or it belongs to another mission.
  const Usr::Data::UserInfo* chosen = context.Account.Candidates.Find(venue);
  // On the map, opponents from other missions may be weaker.
  bool isForOtherMission = venue == context.Data.Globals.MapArena && context.Account.PvpMission != missionId;
  return chosen && !isForOtherMission ? *chosen : FindOpponent(context, venue, missionId);
}

void StoreConditions(RequestContext& context, Battle::BattleConditions conditions) {
  // Replaces whatever the caller has set, so that the replay uses the player's state from the
  // start of the battle, even if their cards change before it ends.
  conditions.Player = Battle::DescribePlayer(context.User);
  conditions.HasHalfHealthStun = context.Account.HasHalfHealthStun;
  context.Account.StartedBattle = {.Conditions = std::move(conditions),
                                   .World = context.Data.Version,
                                   .Simulation = Battle::SimulationVersion,
                                   .Uptime = UptimeMilliseconds()};
}

std::optional<Battle::MatchResult> ReplayMatch(const Db::Data& data, const MatchRelay::PlayedMatch& match) {
  Battle::BattleConditions conditions{.Mode = Battle::BattleModes::Sync,
                                      .Mission = match.Battle.EnvSetup->MissionTemplate,
                                      .Battlefield = match.Battle.EnvSetup,
                                      .Arena = std::string(Db::Globals::FIRST_ARENA),
                                      .Player = match.First.Info,
                                      .Opponent = match.Second.Info,
                                      .HasHalfHealthStun = match.First.HasHalfHealthStun};
  try {
    // Two players share these rules, so they are selected without a user.
    return Battle::ReplayMatch(conditions, data, conditions.SelectRules(data, /*user*/ nullptr), match.Battle.Seed,
                               match.Uses, match.Duration);
  } catch (const std::exception& error) {
    LogServerError("Can't replay a real-time match: " + HideTexts(error.what(), &data));
    return std::nullopt;
  }
}

// `rate` must return numbers of which higher ones are better for the player, and equally many for
// each record.
BattleResult FinishBattle(RequestContext& context, const std::string& battle, const MissionRecordData& reported,
                          const std::function<Rating(const MissionRecordData&)>& rate) {
  // Taken out before EndBattle is asked, so the stored conditions serve for one attempt at most,
  // even if that is refused.
  std::optional<StartedBattle> started = std::exchange(context.Account.StartedBattle, std::nullopt);
  if (!context.EndBattle(battle)) return {};
  std::optional<MissionRecordData> replayed = started ? Replay(context, *started, reported) : std::nullopt;
  if (!replayed) return {.Record = reported};
  Rating reportedRating = rate(reported), replayedRating = rate(*replayed);
  bool isContradicted = false;
  // One number that is higher in the report is enough: {1, 3} against a replayed {1, 2} is a
  // contradiction. With {1, 2} against {1, 3} the replay is better for the player, and its record
  // counts.
  for (size_t i = 0; i < reportedRating.size(); i++) isContradicted |= reportedRating[i] > replayedRating[i];
  if (!isContradicted) return {.Record = std::move(*replayed)};
  // Logged before the exception is considered, so that tolerated cases can be investigated, too.
  LogContradiction(context, started->Conditions, reported, *replayed);
  if (IsTolerated(context)) return {.Record = reported};
  return {.IsUnconfirmed = true};
}

}  // namespace Server
