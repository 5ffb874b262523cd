#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <map>
#include <set>

#include "simulated_player.h"

namespace {

constexpr Persona personas[] = {
    {.Name = "good players"},
    {.Name = "thinking players", .IsThinking = true},
    {.Name = "clan members", .JoinsClan = true},
    {.Name = "event players", .LovesEvents = true},
    {.Name = "upgrade 4 cards", .LeveledCards = 4},
    {.Name = "hide high cards", .HidesCards = true},
    {.Name = "no upgrades", .LevelUpsPerDay = 0, .Learns = false},
    {.Name = "beginners", .ReactionMs = 2000, .LevelUpsPerDay = 2},
    {.Name = "slow learners", .ReactionMs = 2000, .LevelUpsPerDay = 2, .Learns = false},
    {.Name = "children", .IsChild = true, .ShouldLevelEvenly = false},
    {.Name = "frugal children", .LevelUpsPerDay = 2, .Learns = false, .IsChild = true, .ShouldLevelEvenly = false},
};
constexpr size_t allCards = Usr::Data::CardTeams::MaxInTeam;

// The attempts at a mission or in a region.
struct Stage : Tally {
  double Day = 0, Level = 0, CardLevel = 0, Power = 0, Seconds = 0;  // Sums over all victories.
  double PowerRatio = 0;  // Sum over all attempts: the player's power divided by the opponent's.
  void Add(const SimulatedPlayer::Attempt& fight) {
    Count(fight.IsWon);
    PowerRatio += fight.PowerRatio;
    if (!fight.IsWon) return;
    Day += fight.Day + 1;
    Level += fight.Level;
    CardLevel += fight.CardLevel;
    Power += fight.Power;
    Seconds += fight.Seconds;
  }
};

// A group's results in a live event, summed over all rounds of the event.
struct EventStats {
  int Count = 0;
  double Score = 0;                       // Sum over all players.
  std::vector<int> Prizes, LadderPrizes;  // How many players reached each prize, and each leaderboard prize.
};

struct Group {
  const Persona& Who;
  std::map<std::string, Stage> Stages;
  // Duels (against other players' teams) are also counted in Regions.
  std::map<std::pair<int, int>, Stage> Regions, Duels;
  std::array<Tally, PowerBands.size()> ResultsByPower;  // The results of battles, by power ratio.
  // For each player: the longest time without a victory on the map, in days, and a mission that they tried at the end
  // of that time.
  std::vector<std::pair<int, std::string>> LongestWaits;
  std::vector<int> FinishDays;              // The days on which players finished the map.
  std::map<std::string, int> StuckPlayers;  // How many players needed more than four attempts at a mission.
  // Arena battles, by the number of cards that are a level higher than the rest of the team. In a team that is levelled
  // up evenly, this is the sum of all levels modulo the team size.
  std::array<Tally, allCards> Arena;
  std::vector<Tally> ArenaWeeks;
  std::map<std::string, Tally> Events;  // Battles in live events, by mission.
  std::map<std::string, EventStats> EventRounds;
  double Trophies = 0;  // Sum over all players, at the end.

  void Add(const SimulatedPlayer& player, const Db::Data& data, size_t missions) {
    int lastDay = 0, wins = 0;
    std::pair<int, std::string> longestWait;
    std::map<std::string, int> attempts;
    for (const SimulatedPlayer::Attempt& fight : player.Attempts) {
      Stages[fight.Mission->Id].Add(fight);
      std::pair region(fight.Mission->League, fight.Mission->Tier);
      Regions[region].Add(fight);
      if (fight.Mission->MissionType == Db::MissionTypes::MapPvp) Duels[region].Add(fight);
      ResultsByPower[FindPowerBand(fight.PowerRatio)].Count(fight.IsWon);
      constexpr int maxAttempts = 4;
      if (++attempts[fight.Mission->Id] == maxAttempts + 1) StuckPlayers[fight.Mission->Id]++;
      longestWait = std::max(longestWait, {fight.Day - lastDay, fight.Mission->Id});
      if (!fight.IsWon) continue;
      lastDay = fight.Day;
      wins++;
    }
    LongestWaits.push_back(longestWait);
    if (size_t(wins) >= missions) FinishDays.push_back(lastDay + 1);
    for (auto [day, levels, isWon] : player.ArenaFights) {
      Arena[size_t(levels) % allCards].Count(isWon);
      ArenaWeeks.resize(std::max(ArenaWeeks.size(), size_t(day / 7 + 1)));
      ArenaWeeks[size_t(day / 7)].Count(isWon);
    }
    for (const auto& [mission, isWon] : player.EventFights) Events[mission].Count(isWon);
    for (const auto& [event, round] : player.EventRounds) {
      const Db::LiveOpsEvent& definition = data.LiveOpsEvents[event.first];
      EventStats& rounds = EventRounds[event.first];
      rounds.Count++;
      rounds.Score += round.Score;
      rounds.Prizes.resize(definition.RewardTiers.size());
      rounds.LadderPrizes.resize(definition.LadderRewards.size());
      for (int i = 0; i < round.PrizeCount; i++) rounds.Prizes[size_t(i)]++;
      for (size_t i = 0; i < rounds.LadderPrizes.size(); i++) {
        const auto& prize = definition.LadderRewards[i];
        if (prize.From <= round.Rank && round.Rank <= prize.Top) rounds.LadderPrizes[i]++;
      }
    }
    Trophies += player.Trophies();
  }
};

using Groups = std::vector<Group>;

void PrintNames(const char* title, const Groups& groups) {
  fmt::print("{:<18}", title);
  for (const Group& group : groups) fmt::print("{:>17}", group.Who.Name);
}

// Prints how often each group won each mission, and averages for the first group, such as the day of the victory.
void PrintMissions(const Db::Data& data, Groups& groups) {
  std::vector<const Db::Mission*> path;
  for (const auto& [id, stage] : groups[0].Stages) path.push_back(&data.Missions[id]);
  std::ranges::sort(path, std::less(),
                    [](auto* mission) { return std::tuple(mission->League, mission->Tier, mission->Order); });
  PrintNames("Attempts won in %", groups);
  fmt::print("     day  level  cards  power   ratio  seconds\n");
  for (const Db::Mission* mission : path) {
    fmt::print("{:<18}", mission->Id);
    for (Group& group : groups) fmt::print("{:17.0f}", group.Stages[mission->Id].Percent());
    const Stage& reference = groups[0].Stages[mission->Id];  // Contains sums, not averages.
    double won = std::max(reference.Won, 1);
    fmt::print("{:8.1f} {:6.1f} {:6.1f} {:6.0f} {:7.2f} {:8.0f}\n", reference.Day / won, reference.Level / won,
               reference.CardLevel / won, reference.Power / won, reference.PowerRatio / reference.Attempts,
               reference.Seconds / won);
  }
}

void PrintRegions(const Groups& groups) {
  fmt::print(
      "\nAttempts won in %, for each region of the map and for the battles against players in it; how many players "
      "finished the map, and when; the longest time without a victory on the map\n");
  for (const Group& group : groups) {
    fmt::print("{:<16}", group.Who.Name);
    for (const auto& [region, stage] : group.Regions) {
      bool isOnMap = region.first > 0;  // Tutorial missions are in league 0.
      if (isOnMap) fmt::print("{:4.0f}", stage.Percent());
    }
    fmt::print(", against players");
    for (const auto& [region, stage] : group.Duels) fmt::print("{:4.0f}", stage.Percent());
    double averageFinishDay = 0, averageWait = 0;
    for (int day : group.FinishDays) averageFinishDay += day / double(group.FinishDays.size());
    const auto playerCount = double(group.LongestWaits.size());  // LongestWaits has one entry per player.
    for (const auto& [days, mission] : group.LongestWaits) averageWait += days / playerCount;
    auto [longestWait, hardestMission] = std::ranges::max(group.LongestWaits);
    fmt::print("{:5} finished on day {:.0f}; {:.1f} days, max. {} ({})\n", group.FinishDays.size(), averageFinishDay,
               averageWait, longestWait, hardestMission);
  }
  fmt::print("\nMissions at which more than 10 % of the players needed more than four attempts\n");
  for (const Group& group : groups) {
    fmt::print("{:<16}", group.Who.Name);
    const auto playerCount = double(group.LongestWaits.size());
    for (const auto& [mission, players] : group.StuckPlayers) {
      double percent = 100.0 * players / playerCount;
      if (percent > 10) fmt::print("  {} {:.0f} %", mission, percent);
    }
    fmt::print("\n");
  }
}

void PrintArena(const Groups& groups) {
  fmt::print(
      "\nArena battles won in %: with 0 to {} cards that are a level higher than the rest; in total; for each week\n",
      allCards - 1);
  for (const Group& group : groups) {
    fmt::print("{:<16}", group.Who.Name);
    Tally total;
    for (const Tally& tally : group.Arena) {
      fmt::print("{:4.0f}", tally.Percent());
      total.Attempts += tally.Attempts;
      total.Won += tally.Won;
    }
    const auto playerCount = double(group.LongestWaits.size());  // LongestWaits has one entry per player.
    fmt::print("{:8.0f} % of {}, {:.0f} trophies; weeks", total.Percent(), total.Attempts,
               group.Trophies / playerCount);
    for (const Tally& week : group.ArenaWeeks) fmt::print("{:4.0f}", week.Percent());
    fmt::print("\n");
  }
}

void PrintEvents(Groups& groups) {
  fmt::print("\n");
  PrintNames("Event battles in %", groups);
  fmt::print("\n");
  std::set<std::string> missions;
  for (const Group& group : groups) {
    for (const auto& [mission, fights] : group.Events) missions.insert(mission);
  }
  for (const std::string& mission : missions) {
    fmt::print("{:<18}", mission);
    for (Group& group : groups) fmt::print("{:17.0f}", group.Events[mission].Percent());
    fmt::print("\n");
  }
}

void PrintEventPrizes(const Groups& groups) {
  fmt::print(
      "\nHow often players of an event reached each of its prizes, in %; the average score, and how often they reached "
      "each prize of the leaderboard\n");
  for (const Group& group : groups) {
    fmt::print("{:<16}", group.Who.Name);
    for (const auto& [event, rounds] : group.EventRounds) {
      fmt::print("  {}", event);
      for (int reached : rounds.Prizes) fmt::print(" {:.0f}", 100.0 * reached / rounds.Count);
      if (!rounds.LadderPrizes.empty()) fmt::print(" | {:.0f} points:", rounds.Score / rounds.Count);
      for (int reached : rounds.LadderPrizes) fmt::print(" {:.0f}", 100.0 * reached / rounds.Count);
    }
    fmt::print("\n");
  }
}

void PrintResultsByPower(const Groups& groups) {
  fmt::print("\n");
  PrintNames("Power ratio", groups);
  fmt::print("\n");
  for (size_t i = 0; i < PowerBands.size(); i++) {
    fmt::print("from {:<13.2f}", PowerBands[i]);
    for (const Group& group : groups) {
      const Tally& fights = group.ResultsByPower[i];
      fmt::print("{:11}, {:2.0f} %", fights.Attempts, fights.Percent());
    }
    fmt::print("\n");
  }
}

}  // namespace

void SimulatePlayers(const Db::Data& data, int players, int first, int battlesADay, int days, const std::string& who) {
  Groups groups;
  for (const Persona& persona : personas) {
    if (std::string(persona.Name).find(who) != std::string::npos) groups.push_back({persona});
  }
  if (groups.empty()) throw Error("There is no group of players with \"" + who + "\" in its name");
  size_t groupCount = groups.size();
  const Server::ActionHandlers rules;
  std::vector<std::unique_ptr<SimulatedPlayer>> simulatedPlayers(size_t(players) * groupCount);
  // For each player of the first persona: the number of missions won with all cards, and with only the first cards.
  std::vector<std::array<int, 2>> firstEveningVictories;
  firstEveningVictories.resize(size_t(players));
  ParallelFor(simulatedPlayers.size(), [&](size_t i) {
    const size_t numberInGroup = i / groupCount;
    int seed = (first + int(numberInGroup)) * 10'000 + 1;  // Each of the player's battles uses the next seed.
    const Persona& persona = groups[i % groupCount].Who;
    simulatedPlayers[i] = std::make_unique<SimulatedPlayer>(data, rules, persona, seed);
    simulatedPlayers[i]->Play(days, battlesADay);
    // For the first persona, also measure how much the cards won on the first evening help.
    if (&persona != &personas[0]) return;
    SimulatedPlayer withAllCards(data, rules, personas[0], seed), withFirstCards(data, rules, personas[0], seed);
    withFirstCards.LimitToFirstCards();
    withAllCards.Play(1, battlesADay);
    withFirstCards.Play(1, battlesADay);
    firstEveningVictories[numberInGroup] = {withAllCards.MissionsWon(), withFirstCards.MissionsWon()};
  });
  auto missionCount = size_t(std::ranges::count_if(
      data.Missions, [](const auto& entry) { return entry.second.MissionType != Db::MissionTypes::Event; }));
  for (size_t i = 0; i < simulatedPlayers.size(); i++)
    groups[i % groupCount].Add(*simulatedPlayers[i], data, missionCount);

  fmt::print("{} players in each group, with {} battles a day on the map, in the arena and in events\n\n", players,
             battlesADay);
  PrintMissions(data, groups);
  PrintRegions(groups);
  PrintArena(groups);
  PrintEvents(groups);
  PrintEventPrizes(groups);
  PrintResultsByPower(groups);
  if (&groups[0].Who != &personas[0]) return;  // The first evening was only measured for the first persona.
  double sumWithAllCards = 0, sumWithFirstCards = 0;
  for (auto [won, wonWithFirstCards] : firstEveningVictories) {
    sumWithAllCards += won;
    sumWithFirstCards += wonWithFirstCards;
  }
  fmt::print("\nMissions won on the first evening: {:.1f}, with only the first cards {:.1f}\n",
             sumWithAllCards / players, sumWithFirstCards / players);
}
