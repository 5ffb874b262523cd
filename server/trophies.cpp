#include "server/trophies.h"

#include "data/chest_records.h"
#include "data/globals.h"
#include "server/battlefields.h"
#include "server/clans.h"
#include "server/ladder.h"
#include "server/players.h"

// Trophies and leagues: what a match in the arena changes of them, and what is left at a season's end.
namespace Server {

namespace {

constexpr int UsualTrophies = 30;
constexpr int TrophiesForAGem = 10;

// What a victory brings without a booster.
int TrophiesAtStake(const Db::Data& data, std::string_view arena, int trophies) {
  int stake = data.Utils.GetLeague(arena, LeagueOf(data, arena, trophies)).TrophyReward;
  return stake > 0 ? stake : UsualTrophies;
}

// In which league they are then.
int ChangeTrophies(Turn& turn, const std::string& arena, int trophies) {
  int league = LeagueOf(turn.Data, arena, trophies);
  turn.Profile.Trophies.Set(arena, trophies);
  turn.Profile.LeagueIndexes.Set(arena, league);
  Ladder::OfArena(turn, arena).Report(turn, trophies);
  return league;
}

}  // namespace

// Nobody escapes a defeat by leaving. Their game says nothing then, but comes for the next opponent.
void LoseFightThatWasLeft(Turn& turn) {
  std::string arena = std::exchange(turn.Account.ArenaFight, "");
  if (!turn.Data.Leagues.Contains(arena)) return;
  int trophies = turn.Profile.Trophies.Make(arena);
  ChangeTrophies(turn, arena, trophies - CostOfDefeat(turn.Data, arena, trophies));
}

int LeagueOf(const Db::Data& data, std::string_view arena, int trophies) {
  const auto* leagues = data.Leagues.Find(arena);
  int index = 0;
  for (size_t i = 0; leagues && i < leagues->size(); i++) {
    if ((*leagues)[i].Start <= trophies) index = int(i);
  }
  return index;
}

int CostOfDefeat(const Db::Data& data, std::string_view arena, int trophies) {
  int stake = TrophiesAtStake(data, arena, trophies);
  const auto* leagues = data.Leagues.Find(arena);
  bool isLast = leagues && LeagueOf(data, arena, trophies) + 1 == int(leagues->size());
  return std::min(trophies, isLast ? stake : stake * 2 / 3);
}

void FinishMatch(Turn& turn, const std::string& arena, bool isWon, Net::Api::FinishPvpMissionResponse& answer) {
  turn.Profile.AnalyticsData.PvpMatchesPlayed++;
  turn.Count(Tasks::playMissionPVP);
  if (isWon) {
    turn.Profile.Progress.PvpBattlesWon++;
    CountVictory(turn, Place::Arena);
    AddClanVictory(turn);
  }
  if (!turn.Data.Leagues.Contains(arena)) return;
  int before = turn.Profile.Trophies.Make(arena);
  int won = int(float(TrophiesAtStake(turn.Data, arena, before)) * turn.Boost(Boosters::TROPHIES));
  int after = before + (isWon ? won : -CostOfDefeat(turn.Data, arena, before));
  answer.Trophies = after - before;
  if (answer.Trophies > 0) turn.Count(Tasks::wonTrophies, answer.Trophies);
  int league = ChangeTrophies(turn, arena, after);
  int& highest = turn.Profile.HighestLeagueIndexes.Make(arena);
  if (league <= highest) return;
  highest = league;
  answer.NewLeagueReached = true;
  const Db::LeagueDefinition& reached = turn.Data.Utils.GetLeague(arena, league);
  answer.LeagueReward.emplace();
  for (int i = 0; i < std::clamp(std::atoi(reached.LeagueVictoryChestAmount.c_str()), 1, 10); i++)
    *answer.LeagueReward += turn.Unpack(reached.LeagueVictoryChest);
  if (turn.Data.Units.Contains(reached.LeagueVictoryCard)) {
    answer.LeagueReward->Units.Make(reached.LeagueVictoryCard) +=
        std::max(1, std::atoi(reached.LeagueVictoryCardAmount.c_str()));
  }
  Post(turn.Account, turn.Now, Usr::Data::InboxMessageTypes::PlainText,
       Json::Object({{"text", "STR_INBOX_NEW_LEAGUE"}}), *answer.LeagueReward);
}

int PaidAtSeasonsEnd(const Db::Data& data, std::string_view arena, int trophies) {
  constexpr int kept = 200;
  const auto* leagues = data.Leagues.Find(arena);
  int start = leagues && !leagues->empty() ? (*leagues)[size_t(LeagueOf(data, arena, trophies))].Start : 0;
  int paid = std::min((trophies - kept) / 2, trophies - start);
  return paid < TrophiesForAGem ? 0 : paid;
}

void Turn::RenewSeason() {
  constexpr int64_t notice = 2 * Day;
  std::string arena(User.MainArena());
  int& trophies = Profile.Trophies.Make(arena);
  int paid = PaidAtSeasonsEnd(Data, arena, trophies);
  int64_t season = Now / Season, end = (season + 1) * Season;
  if (paid > 0 && Now >= end - notice && std::exchange(Account.ToldOfSeason, season) != season) PostNews("season", end);
  int64_t last = std::exchange(Account.Season, season);
  if (last == 0 || last >= season || trophies == 0) return;
  trophies -= paid;
  Ladder::OfArena(*this, arena).Report(*this, trophies);
  if (paid == 0) return;
  Profile.LeagueIndexes.Set(arena, LeagueOf(Data, arena, trophies));
  Post(Account, Now, Usr::Data::InboxMessageTypes::TrophiesToGemsMessage, Json::Object({{"trophies", paid}}),
       {.Hard = paid / TrophiesForAGem});
}

}  // namespace Server
