#include "server/leaderboard.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "base/digest.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "server/players.h"
#include "server/trophies.h"

namespace Server {

namespace {

constexpr unsigned BotCount = 49;
// More players are read than shown, because some of them may no longer exist.
constexpr size_t MaxEntriesShown = 50, MaxEntriesRead = 100;

// Returns how much better or worse than usual a bot is, from -1 to 1. `number` identifies the bot. The result rises and
// falls in cycles of 3 to 10 days, depending on the bot.
float SkillVariation(unsigned number, double daysSinceEpoch) {
  double cycles = daysSinceEpoch / (3 + number % 8);
  return float(std::sin(2 * std::numbers::pi * (cycles + number % 100 / 100.0)));
}

// Bots' scores change only once an hour.
int64_t StartOfHour(const RequestContext& context) { return context.Now / Hour * Hour; }

unsigned SeedFrom(const std::string& name) { return unsigned(std::stoul(MD5::Md5Sum(name).substr(0, 5), nullptr, 16)); }

}  // namespace

Leaderboard Leaderboard::OfArena(const RequestContext& context, const std::string& arena) {
  Leaderboard leaderboard;
  leaderboard.name = leaderboard.arena = arena;
  const auto* leagues = context.Data.Leagues.Find(arena);
  int lastLeagueStart = leagues && !leagues->empty() ? leagues->back().Start : 0;
  // Far above the last league, so that the best bots keep up with people who play for a whole year.
  leaderboard.maxScore = 5 * (500 + lastLeagueStart);
  leaderboard.daysSinceEpoch = double(StartOfHour(context)) / Day;
  leaderboard.season = context.Now / Season;
  return leaderboard;
}

Leaderboard Leaderboard::OfLeague(const RequestContext& context, const std::string& arena, int league) {
  Leaderboard leaderboard = OfArena(context, arena);
  const auto* leagues = context.Data.Leagues.Find(arena);
  auto index = size_t(std::max(league, 0));
  if (!leagues || index >= leagues->size()) return leaderboard;
  leaderboard.minScore = (*leagues)[index].Start;
  leaderboard.isLeague = index + 1 < leagues->size();  // The last league has no upper limit.
  if (leaderboard.isLeague) leaderboard.maxScore = (*leagues)[index + 1].Start - 1;
  return leaderboard;
}

Leaderboard Leaderboard::OfEvent(const RequestContext& context, const std::string& eventId) {
  Leaderboard leaderboard;
  leaderboard.arena = Db::Globals::EVENT;
  const auto& events = context.Profile.LiveOpsEvents;
  auto event = std::ranges::find(events, eventId, &Usr::Data::ActiveLiveOpsEvent::Id);
  if (event == events.end()) throw OutdatedRequest("STR_MISSED_EVENT");
  leaderboard.name = eventId + "/" + std::to_string(event->StartTime / 1000);
  leaderboard.minScore = 1;
  const Db::LiveOpsEvent& definition = context.Data.LiveOpsEvents[eventId];
  // In events that are scored by points, players can continue after they have reached the last prize.
  leaderboard.maxScore = std::max(definition.MaxPoints(), 10) * (definition.IsScored() ? 2 : 1);
  // With these factors, the best bots keep up with players who never miss a battle.
  if (definition.EventType == "BeatThemUp") leaderboard.topFactor = 8;
  if (definition.EventType == "Hunter") leaderboard.topFactor = 4;
  auto duration = float(std::max<int64_t>(event->EndTime - event->StartTime, 1));
  leaderboard.elapsedRatio = std::clamp(float(StartOfHour(context) - event->StartTime) / duration, 0.0f, 1.0f);
  return leaderboard;
}

void Leaderboard::UpdateScore(RequestContext& context, int score) const {
  std::string kind = "score/" + name, storedScore = std::to_string(score) + " " + std::to_string(season);
  if (context.Store.Read(kind, context.Profile.Id) == storedScore) return;
  context.Store.Write(kind, context.Profile.Id, storedScore);
  RankScores(context.Store, context.Data, context.Now);
}

void RankScores(Store& store, const Db::Data& data, int64_t now) {
  // New arena scores, and all scores from older servers, are listed in the table "unranked" until this function adds
  // them to "scores".
  constexpr auto nextUnranked = "SELECT kind, key, text FROM unranked JOIN things USING (kind, key) LIMIT 1000";
  for (auto scores = store.Query(nextUnranked); !scores.empty(); scores = store.Query(nextUnranked)) {
    Store::Transaction transaction(store);
    for (const Store::Row& row : scores) {
      const std::string &kind = row[0], &player = row[1], &storedScore = row[2];
      std::string leaderboard = kind.substr(kind.find('/') + 1);
      bool isArena = data.Leagues.Contains(leaderboard);  // Live events have no seasons.
      int score = std::atoi(storedScore.c_str());
      int64_t season = 0;
      if (size_t space = storedScore.find(' '); space != storedScore.npos) {
        season = std::atoll(storedScore.c_str() + space);
      } else {  // Older servers stored the score without its season.
        if (isArena) season = now / Season;
        store.Write(kind, player, storedScore + " " + std::to_string(season));
      }
      auto addScore = [&](int64_t rankedSeason, int rankedScore) {
        store.Query("INSERT INTO scores VALUES (?, ?, ?, ?)",
                    {leaderboard, player, std::to_string(rankedSeason), std::to_string(rankedScore)});
      };
      // Keep the score for the previous season: it counts again if the server's clock was ahead and is corrected.
      store.Query("DELETE FROM scores WHERE ladder = ? AND player = ? AND season != ?",
                  {leaderboard, player, std::to_string(season - 1)});
      addScore(season, score);
      // Players stay on the leaderboard in the next season, with the trophies that they keep at the end of this one.
      if (isArena) addScore(season + 1, score - TrophiesToConvert(data, leaderboard, score));
      store.Query("DELETE FROM unranked WHERE kind = ? AND key = ?", {kind, player});
    }
    transaction.Commit();
  }
}

int Leaderboard::HighestShownScore() const { return isLeague ? maxScore : std::numeric_limits<int>::max(); }

std::vector<Leaderboard::Entry> Leaderboard::ReadPlayerEntries(RequestContext& context) const {
  constexpr auto bestPlayers =
      "SELECT player, score FROM scores WHERE ladder = ? AND season = ? AND score BETWEEN ? AND ? "
      "ORDER BY score DESC, player LIMIT ?";
  auto rows = context.Store.Query(bestPlayers, {name, std::to_string(season), std::to_string(minScore),
                                                std::to_string(HighestShownScore()), std::to_string(MaxEntriesRead)});
  std::vector<Entry> entries;
  for (const Store::Row& row : rows) {
    std::string visibleKey = row[0] == context.Profile.Id ? context.Account.Key : "p/" + row[0];
    entries.push_back({std::move(visibleKey), std::atoi(row[1].c_str())});
  }
  return entries;
}

std::vector<Leaderboard::Entry> Leaderboard::GenerateBotEntries(RequestContext& context) const {
  std::vector<Entry> entries;
  // A bot's key contains its number of trophies. In an arena, this is the bot's score. In events, scores are points, so
  // the trophies are computed separately.
  bool isEvent = arena == Db::Globals::EVENT;
  int minTrophies = isEvent ? 0 : minScore;
  int maxTrophies = isEvent ? OfArena(context, std::string(context.User.MainArena())).maxScore : maxScore;
  // Limit how much a bot's score changes within a day, because nobody fights sixty battles a day.
  const float maxVariation = std::min(0.08f, 120.0f / float(std::max(maxScore - minScore, 1)));
  constexpr float topSkill = 0.9f;
  // Many bots have low scores, and few have high ones.
  auto scoreRatio = [](float skill) { return skill * skill * skill; };
  std::mt19937 random(SeedFrom(name + std::to_string(minScore)));
  std::set<std::string> names;
  for (unsigned i = 0; i < BotCount; i++) {
    float averageSkill = float(random() % 1000) / 1000.0f;
    unsigned number = FindUniqueBot(unsigned(random() % 1'000'000), names);
    float skill = averageSkill;
    if (daysSinceEpoch > 0)  // In events, this is 0, and the bots' scores never fall.
      skill = std::clamp(averageSkill + maxVariation * SkillVariation(number, daysSinceEpoch), 0.0f, 1.0f);
    float ratio = scoreRatio(skill);
    // The best bots score as much as players who never miss a battle.
    if (skill > topSkill) ratio *= std::pow(topFactor, float(number % 100) / 100);
    int score = minScore + int(ratio * elapsedRatio * float(maxScore - minScore));
    // The level of a bot's cards depends on its average skill, because cards don't change with their owner's form.
    int averageTrophies = minTrophies + int(scoreRatio(averageSkill) * float(maxTrophies - minTrophies));
    std::string key = BotKey(number, int(UsualCardLevel(averageTrophies)), isEvent ? averageTrophies : score);
    entries.push_back({std::move(key), score});
  }
  return entries;
}

int Leaderboard::RankOf(RequestContext& context, const std::vector<Entry>& bots) const {
  const std::string seasonText = std::to_string(season);
  auto ownScore = context.Store.Query("SELECT score FROM scores WHERE ladder = ? AND player = ? AND season = ?",
                                      {name, context.Profile.Id, seasonText});
  if (ownScore.empty()) return 0;
  const int score = std::atoi(ownScore[0][0].c_str());
  if (score < minScore || score > HighestShownScore()) return 0;
  // The table score_blocks contains the number of players in each block of 64 scores. So only the players in the same
  // block as `score` have to be counted one by one.
  auto countPlayersAbove = [&](int score) {
    constexpr auto sql = R"(SELECT
      (SELECT ifnull(sum(players), 0) FROM score_blocks WHERE ladder = ?1 AND season = ?2 AND block > ?3 / 64) +
      (SELECT count(*) FROM scores WHERE ladder = ?1 AND season = ?2 AND score > ?3 AND score < (?3 / 64 + 1) * 64))";
    return std::atoi(context.Store.Query(sql, {name, seasonText, std::to_string(score)})[0][0].c_str());
  };
  // Players with the same score are ordered by their IDs.
  auto tiedPlayersAhead =
      context.Store.Query("SELECT count(*) FROM scores WHERE ladder = ? AND season = ? AND score = ? AND player < ?",
                          {name, seasonText, std::to_string(score), context.Profile.Id});
  // Players above the highest score that is shown belong to another league, so they don't count.
  int playersAhead =
      countPlayersAbove(score) - countPlayersAbove(HighestShownScore()) + std::atoi(tiedPlayersAhead[0][0].c_str());
  auto botsAhead = std::ranges::count_if(bots, [&](const Entry& bot) { return bot.Score > score; });
  return 1 + playersAhead + int(botsAhead);
}

int Leaderboard::RankOf(RequestContext& context) const {
  RankScores(context.Store, context.Data, context.Now);
  return RankOf(context, GenerateBotEntries(context));
}

void Leaderboard::FillResponse(RequestContext& context, Net::Api::GetLeaderboardResponse& response) const {
  RankScores(context.Store, context.Data, context.Now);
  std::vector<Entry> bots = GenerateBotEntries(context), entries = ReadPlayerEntries(context);
  response.PlayersPosition = RankOf(context, bots);
  response.CohortId = std::to_string(minScore);  // The game shows this as the group number.
  std::ranges::move(bots, std::back_inserter(entries));
  std::ranges::stable_sort(entries, std::greater(), &Entry::Score);
  entries.resize(std::min(entries.size(), MaxEntriesRead));
  for (const Entry& entry : entries) {
    if (response.Records.size() == MaxEntriesShown) break;
    auto player = FindPlayer(context, entry.Key);
    if (!player) continue;
    response.Records.push_back({.Key = player->Key,
                                .Id = player->Id,
                                .Nick = player->Name,
                                .Level = player->LastKnownLevel,
                                .Customization = player->Customization,
                                .Trophies = entry.Score,
                                .Vip = player->Vip});
  }
}

}  // namespace Server
