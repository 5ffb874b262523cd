#include "server/ladder.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "base/digest.h"
#include "data/chest_records.h"
#include "data/globals.h"
#include "server/players.h"
#include "server/trophies.h"

namespace Server {

namespace {

constexpr unsigned MadeUpPlayers = 49;
constexpr size_t PlacesShown = 50;

// How far somebody of this number is above or below what they are worth, from -1 to 1.
float FormOf(unsigned number, double days) {
  double weeks = days / (3 + number % 8);
  return float(std::sin(2 * std::numbers::pi * (weeks + number % 100 / 100.0)));
}

// Made-up players stand still until the next hour, so that each of them has to be made but once.
int64_t LastHour(const Turn& turn) { return turn.Now / Hour * Hour; }

unsigned NumberOf(const std::string& name) { return unsigned(std::stoul(MD5::Md5Sum(name).substr(0, 5), nullptr, 16)); }

}  // namespace

Ladder Ladder::OfArena(const Turn& turn, const std::string& arena) {
  Ladder ladder;
  ladder.name = ladder.arena = arena;
  const auto* leagues = turn.Data.Leagues.Find(arena);
  ladder.most = 5 * (500 + (leagues && !leagues->empty() ? leagues->back().Start : 0));
  ladder.days = double(LastHour(turn)) / Day;
  ladder.season = turn.Now / Season;
  return ladder;
}

Ladder Ladder::OfLeague(const Turn& turn, const std::string& arena, int league) {
  Ladder ladder = OfArena(turn, arena);
  const auto* leagues = turn.Data.Leagues.Find(arena);
  auto index = size_t(std::max(league, 0));
  if (!leagues || index >= leagues->size()) return ladder;
  ladder.least = (*leagues)[index].Start;
  ladder.isLeague = index + 1 < leagues->size();
  if (ladder.isLeague) ladder.most = (*leagues)[index + 1].Start - 1;
  return ladder;
}

Ladder Ladder::OfEvent(const Turn& turn, const std::string& eventId) {
  Ladder ladder;
  ladder.arena = Db::Globals::EVENT;
  const auto& events = turn.Profile.LiveOpsEvents;
  auto event = std::ranges::find(events, eventId, &Usr::Data::ActiveLiveOpsEvent::Id);
  if (event == events.end()) throw Missed("STR_MISSED_EVENT");
  ladder.name = eventId + "/" + std::to_string(event->StartTime / 1000);
  ladder.least = 1;
  const Db::LiveOpsEvent& definition = turn.Data.LiveOpsEvents[eventId];
  ladder.most = std::max(definition.MaxPoints(), 10) * (definition.IsScored() ? 2 : 1);
  if (definition.EventType == "BeatThemUp") ladder.beyond = 8;
  if (definition.EventType == "Hunter") ladder.beyond = 4;
  auto whole = float(std::max<int64_t>(event->EndTime - event->StartTime, 1));
  ladder.played = std::clamp(float(LastHour(turn) - event->StartTime) / whole, 0.0f, 1.0f);
  return ladder;
}

void Ladder::Report(Turn& turn, int score) const {
  std::string kind = "score/" + name, text = std::to_string(score) + " " + std::to_string(season);
  if (turn.Store.Read(kind, turn.Profile.Id) != text) turn.Store.Write(kind, turn.Profile.Id, text);
}

// What was reached in the last season counts as if its end had come to the player, and earlier seasons not at all.
std::optional<int> Ladder::ReadScore(Turn& turn, const std::string& player, const std::string& text) const {
  int score = std::atoi(text.c_str());
  size_t space = text.find(' ');
  if (space == text.npos) {  // Earlier servers didn't say when it was.
    turn.Store.Write("score/" + name, player, text + " " + std::to_string(season));
    return score;
  }
  int64_t age = season - std::atoll(text.c_str() + space);
  if (age > 1) return std::nullopt;
  return age == 1 ? score - PaidAtSeasonsEnd(turn.Data, arena, score) : score;
}

std::vector<Ladder::Place> Ladder::Places(Turn& turn) const {
  std::vector<Place> places;
  for (const auto& [id, text] : turn.Store.ReadAll("score/" + name)) {
    std::optional<int> score = ReadScore(turn, id, text);
    if (!score || *score < least || (isLeague && *score > most)) continue;
    places.push_back({id == turn.Profile.Id ? turn.Account.Key : "p/" + id, *score});
  }
  // An event counts points. By its key somebody is known everywhere else, too, with their trophies.
  bool isEvent = arena == Db::Globals::EVENT;
  int leastTrophies = isEvent ? 0 : least;
  int mostTrophies = isEvent ? OfArena(turn, std::string(turn.User.MainArena())).most : most;
  float moods = std::min(0.08f, 120.0f / float(std::max(most - least, 1)));  // In a day nobody fights sixty times.
  std::mt19937 random(NumberOf(name + std::to_string(least)));
  std::set<std::string> names;
  for (unsigned i = 0; i < MadeUpPlayers; i++) {
    float luck = float(random() % 1000) / 1000.0f;
    unsigned number = WithFreshName(unsigned(random() % 1'000'000), names);
    float form = days > 0 ? std::clamp(luck + moods * FormOf(number, days), 0.0f, 1.0f) : luck;
    float worth = form * form * form;
    // As eager as people who miss no fight.
    if (constexpr float best = 0.9F; form > best) worth *= std::pow(beyond, float(number % 100) / 100);
    int score = least + int(worth * played * float(most - least));
    // Cards don't come and go with their owner's form.
    int usual = leastTrophies + int(luck * luck * luck * float(mostTrophies - leastTrophies));
    places.push_back({MadeUpKey(number, int(UsualCardLevel(usual)), isEvent ? usual : score), score});
  }
  for (size_t i = 0; i < places.size(); i++) places[i].Order = i;
  return places;
}

int Ladder::PlaceOf(const Turn& turn, const std::vector<Place>& places) {
  auto own = std::ranges::find(places, turn.Account.Key, &Place::Key);
  if (own == places.end()) return 0;
  return 1 + int(std::ranges::count_if(places, [&](const Place& other) { return other < *own; }));
}

int Ladder::PlaceOf(Turn& turn) const { return PlaceOf(turn, Places(turn)); }

void Ladder::Show(Turn& turn, Net::Api::GetLeaderboardResponse& answer) const {
  std::vector<Place> places = Places(turn);
  answer.PlayersPosition = PlaceOf(turn, places);
  answer.CohortId = std::to_string(least);
  auto top = places.begin() + std::ptrdiff_t(std::min(places.size(), 2 * PlacesShown));  // Some have left the game.
  std::partial_sort(places.begin(), top, places.end());
  for (const Place& place : std::span(places.begin(), top)) {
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
