/*
 * Builds rankings in which the stored scores of real players stand beside those of made-up ones. A
 * static method first sets the range of scores, the season and the passage of time, and the other
 * methods work from these values. Real scores go through a queue, which RankScores empties into
 * the sorted table before places are counted or listed. Made-up players aren't stored: they are
 * computed again from a fixed seed, so that separate calls within the same hour agree on them.
 */
#include "server/ladder.h"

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

// Together with a single real player, these fill all the places shown.
constexpr unsigned MadeUpPlayers = 49;
constexpr size_t PlacesShown = 50, PlacesConsidered = 100;  // Some players have left the game.

// How far somebody of this number is above or below what they are worth, from -1 to 1.
float FormOf(unsigned number, double days) {
  // Each number has a cycle of 3 to 10 days and its own starting point. Number 25 has a cycle of 4
  // days and starts a quarter through it, so it is at 1 on day 0 and at -1 on day 2.
  double weeks = days / (3 + number % 8);
  return float(std::sin(2 * std::numbers::pi * (weeks + number % 100 / 100.0)));
}

// Made-up players stand still until the next hour, so that each of them has to be made but once.
int64_t LastHour(const Turn& turn) { return turn.Now / Hour * Hour; }

// Five hexadecimal digits always fit into an unsigned. The seed has to be the same after a
// restart, or all made-up players would change.
unsigned NumberOf(const std::string& name) { return unsigned(std::stoul(MD5::Md5Sum(name).substr(0, 5), nullptr, 16)); }

}  // namespace

Ladder Ladder::OfArena(const Turn& turn, const std::string& arena) {
  Ladder ladder;
  ladder.name = ladder.arena = arena;
  const auto* leagues = turn.Data.Leagues.Find(arena);
  // If the last league starts at 4000, this is 22500. Without leagues it is 2500.
  ladder.most = 5 * (500 + (leagues && !leagues->empty() ? leagues->back().Start : 0));
  ladder.days = double(LastHour(turn)) / Day;
  ladder.season = turn.Now / Season;
  return ladder;
}

Ladder Ladder::OfLeague(const Turn& turn, const std::string& arena, int league) {
  Ladder ladder = OfArena(turn, arena);
  const auto* leagues = turn.Data.Leagues.Find(arena);
  auto index = size_t(std::max(league, 0));
  // For an unknown league, this remains the ladder of the whole arena. Negative numbers count as
  // the first league.
  if (!leagues || index >= leagues->size()) return ladder;
  ladder.least = (*leagues)[index].Start;
  ladder.isLeague = index + 1 < leagues->size();
  // One less than the next start, because both ends of the range are included. The last league
  // keeps the limit of the arena.
  if (ladder.isLeague) ladder.most = (*leagues)[index + 1].Start - 1;
  return ladder;
}

Ladder Ladder::OfEvent(const Turn& turn, const std::string& eventId) {
  Ladder ladder;
  ladder.arena = Db::Globals::EVENT;
  const auto& events = turn.Profile.LiveOpsEvents;
  auto event = std::ranges::find(events, eventId, &Usr::Data::ActiveLiveOpsEvent::Id);
  if (event == events.end()) throw Missed("STR_MISSED_EVENT");
  // The start time gives each run of an event its own ladder, so scores from an earlier run don't
  // count.
  ladder.name = eventId + "/" + std::to_string(event->StartTime / 1000);
  ladder.least = 1;
  const Db::LiveOpsEvent& definition = turn.Data.LiveOpsEvents[eventId];
  ladder.most = std::max(definition.MaxPoints(), 10) * (definition.IsScored() ? 2 : 1);
  if (definition.EventType == "BeatThemUp") ladder.beyond = 8;
  if (definition.EventType == "Hunter") ladder.beyond = 4;
  auto whole = float(std::max<int64_t>(event->EndTime - event->StartTime, 1));
  // Rounding down to the hour can give a time before the start, which would make the share
  // negative. After the end it stays at 1.
  ladder.played = std::clamp(float(LastHour(turn) - event->StartTime) / whole, 0.0f, 1.0f);
  return ladder;
}

void Ladder::Report(Turn& turn, int score) const {
  // The season is part of the text, for example "1200 57". So an unchanged score is still written
  // again once a new season has begun.
  std::string kind = "score/" + name, text = std::to_string(score) + " " + std::to_string(season);
  if (turn.Store.Read(kind, turn.Profile.Id) == text) return;
  turn.Store.Write(kind, turn.Profile.Id, text);
  RankScores(turn.Store, turn.Data, turn.Now);
}

void RankScores(Store& store, const Db::Data& data, int64_t now) {
  constexpr auto unranked = "SELECT kind, key, text FROM unranked JOIN things USING (kind, key) LIMIT 1000";
  // Works in batches until the queue is empty. This ends only because each row is removed from the
  // queue below.
  for (auto scores = store.Query(unranked); !scores.empty(); scores = store.Query(unranked)) {
    Store::Change change(store);
    for (const Store::Row& row : scores) {
      const std::string &kind = row[0], &player = row[1], &text = row[2];
      // Cuts at the first slash only, because the names of events contain another one.
      std::string ladder = kind.substr(kind.find('/') + 1);
      bool isArena = data.Leagues.Contains(ladder);  // Live events have no seasons.
      int score = std::atoi(text.c_str());
      size_t space = text.find(' ');
      int64_t season = space != text.npos ? std::atoll(text.c_str() + space) : isArena ? now / Season : 0;
      if (space == text.npos) store.Write(kind, player, text + " " + std::to_string(season));  // From earlier servers.
      auto rank = [&](int64_t season, int score) {
        store.Query("INSERT INTO scores VALUES (?, ?, ?, ?)",
                    {ladder, player, std::to_string(season), std::to_string(score)});
      };
      // The last season's score stays: after a clock that ran ahead is put right, it counts again.
      store.Query("DELETE FROM scores WHERE ladder = ? AND player = ? AND season != ?",
                  {ladder, player, std::to_string(season - 1)});
      // A score from season 57 replaces the rows for 57 and 58, while the one for 56 stays. The
      // old rows have to be deleted first, or the player would be listed twice.
      rank(season, score);
      if (isArena) rank(season + 1, score - PaidAtSeasonsEnd(data, ladder, score));
      // Comes after the Write above, so that the row is gone even if that has queued it again.
      store.Query("DELETE FROM unranked WHERE kind = ? AND key = ?", {kind, player});
    }
    change.Keep();
  }
}

int Ladder::MostShown() const { return isLeague ? most : std::numeric_limits<int>::max(); }

std::vector<Ladder::Place> Ladder::BestPlaces(Turn& turn) const {
  std::vector<Place> places;
  // Equal scores are ordered by player, which PlaceOf relies on when it counts ties.
  for (const Store::Row& row : turn.Store.Query("SELECT player, score FROM scores WHERE ladder = ? AND season = ? AND "
                                                "score BETWEEN ? AND ? ORDER BY score DESC, player LIMIT ?",
                                                {name, std::to_string(season), std::to_string(least),
                                                 std::to_string(MostShown()), std::to_string(PlacesConsidered)}))
    places.push_back({row[0] == turn.Profile.Id ? turn.Account.Key : "p/" + row[0], std::atoi(row[1].c_str())});
  return places;
}

std::vector<Ladder::Place> Ladder::MadeUpPlaces(Turn& turn) const {
  std::vector<Place> places;
  // An event counts points. By its key somebody is known everywhere else, too, with their trophies.
  bool isEvent = arena == Db::Globals::EVENT;
  int leastTrophies = isEvent ? 0 : least;
  int mostTrophies = isEvent ? OfArena(turn, std::string(turn.User.MainArena())).most : most;
  // With a range of 22500, form shifts luck by about 0.005 at most. Ranges below 1500 get the full
  // 0.08.
  float moods = std::min(0.08f, 120.0f / float(std::max(most - least, 1)));  // In a day nobody fights sixty times.
  // The hour isn't part of the seed, so the same made-up players return each time. An additional
  // draw from this generator, or another order of draws, would replace them all.
  std::mt19937 random(NumberOf(name + std::to_string(least)));
  std::set<std::string> names;
  for (unsigned i = 0; i < MadeUpPlayers; i++) {
    float luck = float(random() % 1000) / 1000.0f;
    unsigned number = WithFreshName(unsigned(random() % 1'000'000), names);
    // Events leave days at 0, so form is constant there and points never fall.
    float form = days > 0 ? std::clamp(luck + moods * FormOf(number, days), 0.0f, 1.0f) : luck;
    // The cube makes high scores rare: a form of 0.5 is worth only 0.125 of the range.
    float worth = form * form * form;
    // As eager as people who miss no fight.
    if (constexpr float best = 0.9F; form > best) worth *= std::pow(beyond, float(number % 100) / 100);
    // With a worth of 0.125, half of the time played and a range from 1 to 201, this is 1 + 12 =
    // 13.
    int score = least + int(worth * played * float(most - least));
    // Cards don't come and go with their owner's form.
    int usual = leastTrophies + int(luck * luck * luck * float(mostTrophies - leastTrophies));
    places.push_back({MadeUpKey(number, int(UsualCardLevel(usual)), isEvent ? usual : score), score});
  }
  return places;
}

int Ladder::PlaceOf(Turn& turn, const std::vector<Place>& madeUp) const {
  const std::string seasonText = std::to_string(season);
  auto own = turn.Store.Query("SELECT score FROM scores WHERE ladder = ? AND player = ? AND season = ?",
                              {name, turn.Profile.Id, seasonText});
  int score = own.empty() ? -1 : std::atoi(own[0][0].c_str());
  // Players outside the range have no place here, even if they have a score.
  if (own.empty() || score < least || score > MostShown()) return 0;
  // Counts whole blocks of 64 scores at once and only the rest one by one. For 130, which is in
  // block 2, it adds up the blocks from 3 on and then counts the scores from 131 to 191.
  auto countAbove = [&](int score) {
    constexpr auto sql = R"(SELECT
      (SELECT ifnull(sum(players), 0) FROM score_blocks WHERE ladder = ?1 AND season = ?2 AND block > ?3 / 64) +
      (SELECT count(*) FROM scores WHERE ladder = ?1 AND season = ?2 AND score > ?3 AND score < (?3 / 64 + 1) * 64))";
    return std::atoi(turn.Store.Query(sql, {name, seasonText, std::to_string(score)})[0][0].c_str());
  };
  auto equals =
      turn.Store.Query("SELECT count(*) FROM scores WHERE ladder = ? AND season = ? AND score = ? AND player < ?",
                       {name, seasonText, std::to_string(score), turn.Profile.Id});
  // A made-up player with an equal score isn't ahead. Show sorts them the same way.
  auto isAhead = [&](const Place& other) { return other.Score > score; };
  // With 3 made-up players ahead, 40 real ones above, 25 of those in higher leagues, and 2 ties
  // ahead, the place is 1 + 3 + 40 - 25 + 2 = 21.
  return 1 + int(std::ranges::count_if(madeUp, isAhead)) + countAbove(score) - countAbove(MostShown()) +
         std::atoi(equals[0][0].c_str());
}

int Ladder::PlaceOf(Turn& turn) const {
  RankScores(turn.Store, turn.Data, turn.Now);
  return PlaceOf(turn, MadeUpPlaces(turn));
}

void Ladder::Show(Turn& turn, Net::Api::GetLeaderboardResponse& answer) const {
  RankScores(turn.Store, turn.Data, turn.Now);
  std::vector<Place> madeUp = MadeUpPlaces(turn), places = BestPlaces(turn);
  // Counted from the tables rather than the list below, so players far behind the last place shown
  // get their number, too.
  answer.PlayersPosition = PlaceOf(turn, madeUp);
  answer.CohortId = std::to_string(least);
  std::ranges::move(madeUp, std::back_inserter(places));
  // Real players come first in the list, and a stable sort keeps them ahead of made-up ones with
  // the same score.
  std::ranges::stable_sort(places, std::greater(), &Place::Score);
  places.resize(std::min(places.size(), PlacesConsidered));
  for (const Place& place : places) {
    // Checked before the lookup, so nobody is looked up once the list is full. Players who aren't
    // found leave their place to the next one.
    if (answer.Records.size() == PlacesShown) break;
    auto player = turn.Faces->Of(turn, place.Key);
    if (!player) continue;
    answer.Records.push_back({.Key = player->Key,
                              .Id = player->Id,
                              .Nick = player->Name,
                              .Level = player->LastKnownLevel,
                              .Customization = player->Customization,
                              .Trophies = place.Score,
                              .Vip = player->Vip});
  }
}

}  // namespace Server
