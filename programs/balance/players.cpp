#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <map>
#include <ranges>

#include "new_player.h"

namespace {

constexpr Temper tempers[] = {
    {.Name = "good players"},
    {.Name = "in a clan", .JoinsClan = true},
    {.Name = "beginners", .Look = 2000, .LevelsADay = 2},
    {.Name = "slow learners", .Look = 2000, .LevelsADay = 2, .Learns = false},
};

// What players went through at one mission.
struct Stage {
  int Tries = 0, Won = 0;
  double Day = 0, Level = 0, CardLevel = 0, Power = 0, Seconds = 0;  // Sums over those who won.
  double Needle = 0;                                                 // Over all tries: their power by the opponents'.
  double Percent() const { return 100.0 * Won / std::max(Tries, 1); }
  void Add(const NewPlayer::Try& fight) {
    Tries++;
    Needle += fight.Needle;
    if (!fight.IsWon) return;
    Won++;
    Day += fight.Day + 1, Level += fight.Level, CardLevel += fight.CardLevel;
    Power += fight.Power, Seconds += fight.Seconds;
  }
};

// What the needle of the versus window said before a battle, and how that one ended.
struct Reading {
  const char* Word;
  double Least;  // Of the player's power by the opponent's.
  int Tries = 0, Won = 0;
};

struct Group {
  std::map<std::string, Stage> Stages;
  std::map<std::pair<int, int>, Stage> Regions;
  std::array<Reading, 4> Needle = {{{"Brave", 0}, {"Tough", 1 / 1.5}, {"Fair", 1}, {"Relaxed", 1.5}}};
  std::vector<std::pair<int, std::string>> Waits;  // Of each player, the most days until another mission was won.
  std::vector<int> Ends;                           // The days on which the map was over.

  void Add(const NewPlayer& player, size_t missions) {
    int lastDay = 0, wins = 0;
    std::pair<int, std::string> longest;
    for (const NewPlayer::Try& fight : player.Tries) {
      Stages[fight.Mission->Id].Add(fight);
      Regions[{fight.Mission->League, fight.Mission->Tier}].Add(fight);
      auto reading = std::ranges::find_if(Needle | std::views::reverse,
                                          [&](const Reading& at) { return fight.Needle >= at.Least; });
      reading->Tries++;
      reading->Won += fight.IsWon;
      longest = std::max(longest, {fight.Day - lastDay, fight.Mission->Id});
      if (fight.IsWon) lastDay = fight.Day, wins++;
    }
    Waits.push_back(longest);
    if (size_t(wins) >= missions) Ends.push_back(lastDay + 1);
  }
};

using Groups = std::array<Group, std::size(tempers)>;

void PrintNames(const char* before) {
  fmt::print("{:<18}", before);
  for (const Temper& temper : tempers) fmt::print("{:>15}", temper.Name);
}

// How the others get on, and what the good ones had when they won.
void PrintMissions(const Db::Data& data, Groups& groups) {
  std::vector<const Db::Mission*> path;
  for (const auto& [id, stage] : groups[0].Stages) path.push_back(&data.Missions[id]);
  std::ranges::sort(path, std::less(),
                    [](auto* mission) { return std::tuple(mission->League, mission->Tier, mission->Order); });
  PrintNames("% of tries won");
  fmt::print("     day  level  cards  power  needle  seconds\n");
  for (const Db::Mission* mission : path) {
    fmt::print("{:<18}", mission->Id);
    for (Group& group : groups) fmt::print("{:15.0f}", group.Stages[mission->Id].Percent());
    const Stage& good = groups[0].Stages[mission->Id];
    double won = std::max(good.Won, 1);
    fmt::print("{:8.1f} {:6.1f} {:6.1f} {:6.0f} {:7.2f} {:8.0f}\n", good.Day / won, good.Level / won,
               good.CardLevel / won, good.Power / won, good.Needle / good.Tries, good.Seconds / won);
  }
}

void PrintRegions(const Groups& groups) {
  fmt::print(
      "\n% of tries won from region to region; who came to the end of the map, and when; the longest wait for "
      "another mission\n");
  for (size_t i = 0; i < groups.size(); i++) {
    const Group& group = groups[i];
    fmt::print("{:<14}", tempers[i].Name);
    for (const auto& [region, stage] : group.Regions) {
      if (region.first > 0) fmt::print("{:4.0f}", stage.Percent());
    }
    double end = 0, wait = 0;
    for (int day : group.Ends) end += day / double(group.Ends.size());
    for (const auto& [days, mission] : group.Waits) wait += days / double(group.Waits.size());
    auto [longest, where] = std::ranges::max(group.Waits);
    fmt::print("{:5} on day {:.0f}, {:.1f} days and at most {} ({})\n", group.Ends.size(), end, wait, longest, where);
  }
}

void PrintNeedle(const Groups& groups) {
  fmt::print("\n");
  PrintNames("The needle says");
  fmt::print("\n");
  for (size_t i = 0; i < groups[0].Needle.size(); i++) {
    fmt::print("{:<18}", groups[0].Needle[i].Word);
    for (const Group& group : groups) {
      const Reading& at = group.Needle[i];
      fmt::print("{:9}, {:2.0f} %", at.Tries, 100.0 * at.Won / std::max(1, at.Tries));
    }
    fmt::print("\n");
  }
}

}  // namespace

void SendPlayers(const Db::Data& data, int players, int first, int battlesADay, int days) {
  constexpr size_t kinds = std::size(tempers);
  const Server::Rules rules;
  std::vector<std::unique_ptr<NewPlayer>> all(size_t(players) * kinds);
  std::vector<std::array<int, 2>> firstEvening;
  firstEvening.resize(size_t(players));
  ShareOut(all.size(), [&](size_t i) {
    int seed = (first + int(i / kinds)) * 10'000 + 1;
    all[i] = std::make_unique<NewPlayer>(data, rules, tempers[i % kinds], seed);
    all[i]->Play(days, battlesADay);
    if (i % kinds > 0) return;
    NewPlayer evening(data, rules, tempers[0], seed), keeper(data, rules, tempers[0], seed);
    keeper.KeepFirstCards();
    evening.Play(1, battlesADay);
    keeper.Play(1, battlesADay);
    firstEvening[i / kinds] = {evening.MissionsWon(), keeper.MissionsWon()};
  });
  Groups groups;
  size_t missions = size_t(std::ranges::count_if(
      data.Missions, [](const auto& entry) { return entry.second.MissionType != Db::MissionTypes::Event; }));
  for (size_t i = 0; i < all.size(); i++) groups[i % kinds].Add(*all[i], missions);

  fmt::print("{} of each who fight {} battles a day, some of them in the arena and in events\n\n", players,
             battlesADay);
  PrintMissions(data, groups);
  PrintRegions(groups);
  PrintNeedle(groups);
  double withAll = 0, withFirst = 0;
  for (auto [won, kept] : firstEvening) withAll += won, withFirst += kept;
  fmt::print("\nWon on the first evening: {:.1f} missions, {:.1f} with the first cards only\n", withAll / players,
             withFirst / players);
}
