#include "server/trophies.h"

#include "data/chest_records.h"
#include "data/globals.h"
#include "server/battlefields.h"
#include "server/clans.h"
#include "server/leaderboard.h"
#include "server/players.h"

// Trophies and leagues: what players win and lose in the arena, and what they keep at the end of a season.
namespace Server {

namespace {

constexpr int DefaultTrophyReward = 30;
constexpr int TrophiesForAGem = 10;

// Returns the trophies for a victory, without boosters.
int TrophiesAtStake(const Db::Data& data, std::string_view arena, int trophies) {
  int stake = data.Utils.GetLeague(arena, FindLeagueIndex(data, arena, trophies)).TrophyReward;
  return stake > 0 ? stake : DefaultTrophyReward;
}

// Stores the player's trophies and league in this arena, and returns the index of the league.
int SetTrophies(RequestContext& context, const std::string& arena, int trophies) {
  int league = FindLeagueIndex(context.Data, arena, trophies);
  context.Profile.Trophies.Set(arena, trophies);
  context.Profile.LeagueIndexes.Set(arena, league);
  Leaderboard::OfArena(context, arena).UpdateScore(context, trophies);
  return league;
}

}  // namespace

// If the player left their last arena battle, counts it as a defeat. The game doesn't report the end of such a battle,
// but asks for the next opponent.
void ForfeitAbandonedBattle(RequestContext& context) {
  std::string arena = std::exchange(context.Account.ArenaFight, "");
  if (!context.Data.Leagues.Contains(arena)) return;
  int trophies = context.Profile.Trophies.GetOrAdd(arena);
  SetTrophies(context, arena, trophies - DefeatPenalty(context.Data, arena, trophies));
}

int FindLeagueIndex(const Db::Data& data, std::string_view arena, int trophies) {
  const auto* leagues = data.Leagues.Find(arena);
  int index = 0;
  for (size_t i = 0; leagues && i < leagues->size(); i++) {
    if ((*leagues)[i].Start <= trophies) index = int(i);
  }
  return index;
}

int DefeatPenalty(const Db::Data& data, std::string_view arena, int trophies) {
  int stake = TrophiesAtStake(data, arena, trophies);
  const auto* leagues = data.Leagues.Find(arena);
  bool isLast = leagues && FindLeagueIndex(data, arena, trophies) + 1 == int(leagues->size());
  return std::min(trophies, isLast ? stake : stake * 2 / 3);
}

void FinishMatch(RequestContext& context, const std::string& arena, bool isWon,
                 Net::Api::FinishPvpMissionResponse& response) {
  context.Profile.AnalyticsData.PvpMatchesPlayed++;
  context.CountForQuests(Tasks::playMissionPVP);
  if (isWon) {
    context.Profile.Progress.PvpBattlesWon++;
    CountVictory(context, Venue::Arena);
    AddClanVictory(context);
  }
  if (!context.Data.Leagues.Contains(arena)) return;
  int previousTrophies = context.Profile.Trophies.GetOrAdd(arena);
  int gain = int(float(TrophiesAtStake(context.Data, arena, previousTrophies)) * context.Boost(Boosters::TROPHIES));
  int newTrophies = previousTrophies + (isWon ? gain : -DefeatPenalty(context.Data, arena, previousTrophies));
  response.Trophies = newTrophies - previousTrophies;
  if (response.Trophies > 0) context.CountForQuests(Tasks::wonTrophies, response.Trophies);
  int league = SetTrophies(context, arena, newTrophies);
  int& highestLeague = context.Profile.HighestLeagueIndexes.GetOrAdd(arena);
  if (league <= highestLeague) return;
  highestLeague = league;
  response.NewLeagueReached = true;
  const Db::LeagueDefinition& leagueDefinition = context.Data.Utils.GetLeague(arena, league);
  response.LeagueReward.emplace();
  for (int i = 0; i < std::clamp(std::atoi(leagueDefinition.LeagueVictoryChestAmount.c_str()), 1, 10); i++)
    *response.LeagueReward += context.RollReward(leagueDefinition.LeagueVictoryChest);
  if (context.Data.Units.Contains(leagueDefinition.LeagueVictoryCard)) {
    response.LeagueReward->Units.GetOrAdd(leagueDefinition.LeagueVictoryCard) +=
        std::max(1, std::atoi(leagueDefinition.LeagueVictoryCardAmount.c_str()));
  }
  // The response only announces the reward. The player gets it with this message.
  PostToInbox(context.Account, context.Now, Usr::Data::InboxMessageTypes::PlainText,
              Json::Object({{"text", "STR_INBOX_NEW_LEAGUE"}}), *response.LeagueReward);
}

int TrophiesToConvert(const Db::Data& data, std::string_view arena, int trophies) {
  constexpr int protectedTrophies = 200;
  const auto* leagues = data.Leagues.Find(arena);
  int start = leagues && !leagues->empty() ? (*leagues)[size_t(FindLeagueIndex(data, arena, trophies))].Start : 0;
  // Half of the trophies above `protectedTrophies`, but never so many that the player would drop to a lower league.
  int converted = std::min((trophies - protectedTrophies) / 2, trophies - start);
  return converted < TrophiesForAGem ? 0 : converted;
}

void RequestContext::RefreshSeason() {
  constexpr int64_t noticePeriod = 2 * Day;
  std::string arena(User.MainArena());
  int& trophies = Profile.Trophies.GetOrAdd(arena);
  int convertedTrophies = TrophiesToConvert(Data, arena, trophies);
  int64_t season = Now / Season, seasonEnd = (season + 1) * Season;
  if (convertedTrophies > 0 && Now >= seasonEnd - noticePeriod && Account.LastSeasonNotice != season) {
    Account.LastSeasonNotice = season;
    PostNews("season", seasonEnd);
  }

  int64_t lastSeason = std::exchange(Account.LastSeason, season);
  bool isNewSeason = lastSeason != 0 && lastSeason < season;  // New accounts contain 0.
  if (!isNewSeason || trophies == 0) return;
  trophies -= convertedTrophies;
  // Needed even if the score is the same, because scores are stored with their season.
  Leaderboard::OfArena(*this, arena).UpdateScore(*this, trophies);
  if (convertedTrophies == 0) return;
  Profile.LeagueIndexes.Set(arena, FindLeagueIndex(Data, arena, trophies));
  PostToInbox(Account, Now, Usr::Data::InboxMessageTypes::TrophiesToGemsMessage,
              Json::Object({{"trophies", convertedTrophies}}), {.Hard = convertedTrophies / TrophiesForAGem});
}

}  // namespace Server
