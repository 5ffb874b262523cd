#include <fmt/core.h>

#include <map>

#include "battle/sim/hits.h"
#include "battle/sim/processors/target_memory.h"
#include "simulated_player.h"

using namespace App::Battle;

namespace {

enum Style : size_t { Tapping, Casual, Thinking };
constexpr std::array styleNames = {"tapping", "casual", "thinking"};
constexpr size_t StyleCount = styleNames.size();

// What happened in one battle. Times are in milliseconds.
struct BattleStats {
  double Win = 0;
  double PowerRatio = 0;
  int Duration = 0;
  int FirstCrown = 0;       // When a summoner first lost a crown, or the end of the battle if none did.
  int LongestLull = 0;      // The longest time without damage to a summoner.
  int LongestIdle = 0;      // The longest time the opponent summoned nothing while an enemy was in its half.
  int LongestSilence = 0;   // The longest time the opponent played no card.
  std::optional<int> Fall;  // If a summoner died: the time between their first lost crown and their death.
  bool HasPlayerLostCrown = false;
  bool HasWinnerLostCrown = false;
  int SecondCrowns = 0;       // How many summoners lost a second crown.
  int QuickSecondCrowns = 0;  // How many of them lost it within 8 s of the first.
};

// Collects the statistics of a battle: damage to both summoners, lost crowns, and how quickly the opponent acts.
class Watcher {
public:
  explicit Watcher(BattleLogic& battle) : battle(battle) {
    auto& lookup = battle.Lookup;
    lookup.DamageApplicator->OnDamaged.Add([this](int entity, int amount) { CountDamage(entity, amount); });
    lookup.DamageApplicator->OnCriticallyDamaged.Add([this](int entity, int amount) { CountDamage(entity, amount); });
    lookup.Stats.OnAdded.Add([this](int entity) {
      // Units that the opponent summons share their stats with a card. So do projectiles, but they have no health.
      const auto& lookup = this->battle.Lookup;
      bool isFromCard = std::ranges::count(this->battle.Config.Enemy.Team, lookup.Stats[entity]) > 0;
      if (isFromCard && lookup.Health.Has(entity)) idleSince = this->battle.PlayTime;
    });
    lookup.Animation.OnChanged.Add([this](int entity, AnimationStates state) {
      bool isPlayingCard = state == AnimationStates::CharacterSummon || state == AnimationStates::CharacterCast;
      if (isPlayingCard && entity == this->battle.EnemyId) lastCard = this->battle.PlayTime;
    });
    battle.Events.OnCrownsChanged.Add([this](CombatSide winner, int crowns, bool) {
      auto& losses = winner == CombatSide::Enemy ? leftCrownsLost : rightCrownsLost;
      // After healing, a summoner can lose the same crown again, but only the first loss of each crown counts.
      losses.resize(std::max(losses.size(), size_t(crowns)), this->battle.PlayTime);
    });
  }

  // Call this after each step of the battle.
  void Update() {
    if (battle.IsDecided()) return;
    if (!IsOpponentAttacked() || !CanOpponentSummon()) idleSince = battle.PlayTime;
    stats.LongestIdle = std::max(stats.LongestIdle, battle.PlayTime - idleSince);
    stats.LongestSilence = std::max(stats.LongestSilence, battle.PlayTime - lastCard);
  }

  BattleStats Finish(const Outcome& outcome) {
    stats.Win = outcome.Win();
    stats.Duration = outcome.Record.Events.back().Time;
    stats.LongestLull = std::max(stats.LongestLull, stats.Duration - lastDamage);
    stats.FirstCrown = stats.Duration;
    for (const auto* losses : {&leftCrownsLost, &rightCrownsLost}) {
      if (!losses->empty()) stats.FirstCrown = std::min(stats.FirstCrown, losses->front());
      if (losses->size() < 2) continue;
      stats.SecondCrowns++;
      stats.QuickSecondCrowns += losses->at(1) - losses->front() <= 8'000;
    }
    stats.HasPlayerLostCrown = !leftCrownsLost.empty();
    if (stats.Win == 0.5) return stats;
    const auto& loserCrowns = stats.Win == 1 ? rightCrownsLost : leftCrownsLost;
    const auto& winnerCrowns = stats.Win == 1 ? leftCrownsLost : rightCrownsLost;
    stats.HasWinnerLostCrown = !winnerCrowns.empty();
    if (!outcome.IsTimeOver()) stats.Fall = stats.Duration - loserCrowns.at(0);
    return stats;
  }

private:
  bool IsOpponentAttacked() const {
    const auto& lookup = battle.Lookup;
    constexpr float middle = 0;
    float opponentPosition = lookup.Position[battle.EnemyId];
    return lookup.TargetMemory->NearestTargetPosFor(CombatSide::Enemy, opponentPosition, /*targetable*/ true) > middle;
  }

  // Returns false while the opponent's AI can't afford any unit in its hand. Only the AI that plays another player's
  // team needs energy.
  bool CanOpponentSummon() const {
    if (battle.BattleMode != BattleModes::Pvp) return true;
    BattleUiModel& model = *battle.GetBattleModel(battle.EnemyId);
    return std::ranges::any_of(model.Hand().Visible(), [&](const BattleUiButtonModel* card) {
      return !battle.Lookup.Stats[card->Entity]->EffectOnly && float(card->Cost) <= model.Energy().CurrentCharge;
    });
  }

  void CountDamage(int entity, int amount) {
    const auto& lookup = battle.Lookup;
    if (!lookup.IsCharacter(entity) || amount <= 0 || battle.IsDecided()) return;
    stats.LongestLull = std::max(stats.LongestLull, battle.PlayTime - lastDamage);
    lastDamage = battle.PlayTime;
  }

  BattleLogic& battle;
  BattleStats stats;
  int lastDamage = 0, idleSince = 0, lastCard = 0;
  std::vector<int> leftCrownsLost, rightCrownsLost;  // When each side's summoner lost their crowns.
};

BattleStats Fight(const Db::Data& data, const BattleSetup& setup, size_t style, int seed) {
  Bots bots{.Left = &PlayStyles()[2]};  // The style "patient, random card".
  if (style == Tapping) bots.MakeLeftBot = [](BattleLogic& battle, int) { return MakeTapper(battle); };
  bots.IsLeftThinking = style == Thinking;
  std::optional<Watcher> watcher;
  Outcome outcome = PlayBattle([&] { return setup.Conditions.Configure(data, setup.Rules, seed); }, seed, bots,
                               [&](BattleLogic& battle) { watcher.emplace(battle); },
                               /*afterStep*/ [&] { watcher->Update(); });
  BattleStats stats = watcher->Finish(outcome);
  stats.PowerRatio = setup.PowerRatio(data);
  return stats;
}

// Sums over many battles.
struct Summary {
  int Battles = 0;
  double Won = 0, Seconds = 0, FirstCrown = 0, Lull = 0, Idle = 0, LostCrowns = 0, CloseVictories = 0;
  double Falls = 0, QuickFalls = 0, SecondCrowns = 0, QuickSecondCrowns = 0, EasyVictories = 0, LongBattles = 0;
  int LongestSilence = 0;  // The maximum over all battles, in milliseconds.
  void Add(const BattleStats& battle) {
    Battles++;
    Won += battle.Win == 1;
    Seconds += battle.Duration / 1000.0;
    FirstCrown += battle.FirstCrown / 1000.0;
    Lull += battle.LongestLull / 1000.0;
    Idle += battle.LongestIdle / 1000.0;
    LostCrowns += battle.HasPlayerLostCrown;
    CloseVictories += battle.HasWinnerLostCrown;
    Falls += battle.Fall.has_value();
    QuickFalls += battle.Fall && *battle.Fall < 12'000;
    SecondCrowns += battle.SecondCrowns;
    QuickSecondCrowns += battle.QuickSecondCrowns;
    EasyVictories += battle.Win == 1 && battle.Duration <= 40'000 && !battle.HasWinnerLostCrown;
    LongBattles += battle.Duration > 120'000;
    LongestSilence = std::max(LongestSilence, battle.LongestSilence);
  }
  double Average(double sum) const { return sum / std::max(Battles, 1); }
};

struct Row {
  std::array<Summary, StyleCount> Styles;
  double CardLevel = 0, PowerRatio = 0;  // Sums over all battles of casual players.
  void Add(size_t style, const BattleSetup& setup, const BattleStats& battle) {
    Styles[style].Add(battle);
    if (style != Casual) return;
    double levels = 0;
    for (const auto& card : setup.Conditions.Player.Units) levels += card.Level;
    CardLevel += levels / double(setup.Conditions.Player.Units.size());
    PowerRatio += battle.PowerRatio;
  }
  double WonPercent(size_t style) const { return 100 * Styles[style].Average(Styles[style].Won); }
  // The average for tapping and casual players. Thinking players fight too few battles.
  double WonPercent() const { return (WonPercent(Tapping) + WonPercent(Casual)) / 2; }
  // The power ratio shown by the needle of the difficulty meter. The scale ends where one team has 1.75 times the power
  // of the other (see DifficultyMeterWidget).
  double Needle() const { return std::clamp(Styles[Casual].Average(PowerRatio), 1 / 1.75, 1.75); }
  void Print(const std::string& name) const {
    fmt::print("{:<16}", name);
    for (size_t style = 0; style < StyleCount; style++) fmt::print("{:5.0f}", WonPercent(style));
    fmt::print("{:6.1f}{:6.2f}", Styles[Casual].Average(CardLevel), Styles[Casual].Average(PowerRatio));
    for (const Summary& style : Styles) {
      fmt::print("  |{:5.0f}{:6.0f}{:6.0f}{:6.0f}{:6.0f}", style.Average(style.Seconds),
                 style.Average(style.FirstCrown), style.Average(style.Lull), 100 * style.Average(style.LostCrowns),
                 100 * style.Average(style.CloseVictories));
    }
    fmt::print("\n");
  }
};

// For each mission: the battles to simulate, by their number.
using FirstAttempts = std::map<const Db::Mission*, std::map<size_t, BattleSetup>>;

bool IsSelected(const Db::Mission& mission, const std::string& filter) {
  bool isOnMap = mission.MissionType != Db::MissionTypes::Event && mission.League > 0;
  return isOnMap && mission.Id.find(filter) != std::string::npos;
}

// The first three missions on the map are much easier than the others.
bool IsEasyStart(const Db::Mission& mission) {
  bool isCamp = mission.MissionType == Db::MissionTypes::MapCamp;
  return mission.League == 1 && mission.Tier == 1 && mission.Order <= 3 && !isCamp;
}

std::string RegionName(int league, int tier) { return fmt::format("region {}", (league - 1) * 2 + tier); }

// Simulates good players who play through the map by the server's rules, until they have tried all selected missions or
// 60 days have passed. Returns up to `battles` battles for each mission, with the teams that the players had at their
// first attempt. Each battle against another player's team has its own opponent, chosen by the server.
FirstAttempts PrepareBattles(const Db::Data& data, size_t battles, const std::string& filter) {
  constexpr size_t maxPlayers = 64;
  constexpr int maxDays = 60, battlesADay = 25;
  size_t players = std::min(maxPlayers, battles);
  auto missions =
      size_t(std::ranges::count_if(data.Missions, [&](const auto& entry) { return IsSelected(entry.second, filter); }));
  if (missions == 0) throw Error("There is no mission on the map with \"" + filter + "\" in its ID");
  const Server::ActionHandlers rules;
  const Persona persona{.Name = "good player"};
  std::vector<FirstAttempts> attemptsByPlayer(players);
  ParallelFor(players, [&](size_t i) {
    int seed = int(i) * 10'000 + 1;  // Each of the player's battles uses the next seed.
    SimulatedPlayer simulatedPlayer(data, rules, persona, seed);
    simulatedPlayer.OnFirstAttempt = [&](const BattleSetup& setup) {
      if (!IsSelected(*setup.Mission, filter)) return;
      // The battles of each mission are distributed evenly among the players.
      for (size_t battle = i; battle < battles; battle += players) {
        BattleSetup& copy = attemptsByPlayer[i][setup.Mission].emplace(battle, setup).first->second;
        if (setup.Conditions.Opponent)
          copy.Conditions.Opponent = simulatedPlayer.DrawOpponent(*setup.Mission, int(battle) + 1);
      }
    };
    for (int day = 0; day < maxDays && attemptsByPlayer[i].size() < missions; day++)
      simulatedPlayer.Play(1, battlesADay);
  });
  FirstAttempts allAttempts;
  for (FirstAttempts& attempts : attemptsByPlayer) {
    for (auto& [mission, setups] : attempts) allAttempts[mission].merge(setups);
  }
  return allAttempts;
}

void PrintHeader(int battles, size_t thinkingBattles) {
  fmt::print(
      "First attempts at missions, with the teams that good players have by then. {} battles each, {} for thinking "
      "players.\n\n"
      "  won     battles won in %, if the player taps blindly, plays casually, or thinks\n"
      "  cards   average level of the player's cards\n"
      "  ratio   power of the player's team, divided by the opponent's\n"
      "  secs    length of a battle in seconds\n"
      "  crown   seconds until a summoner has lost a crown, a third of their health\n"
      "  lull    longest time without damage to a summoner, in seconds\n"
      "  hurt    battles in which the player has lost a crown, in %\n"
      "  close   battles in which the winner has lost a crown, in %\n\n"
      "\"region 1 rest\" is the region without its first three missions.\n\n",
      battles, thinkingBattles);
  fmt::print("{:<16}{:>15}{:>12}", "", "won", "");
  for (const char* style : styleNames) fmt::print("  | {:<28}", style);
  fmt::print("\n{:<16}{:>5}{:>5}{:>5}{:>6}{:>6}", "", "tap", "cas", "thi", "cards", "ratio");
  for (size_t i = 0; i < StyleCount; i++)
    fmt::print("  |{:>5}{:>6}{:>6}{:>6}{:>6}", "secs", "crown", "lull", "hurt", "close");
  fmt::print("\n");
}

// A mission's position on the map: its league, region, order and ID.
using Position = std::tuple<int, int, int, std::string>;
// The results of battles, for each of the PowerBands and each play style.
using ResultsByPower = std::array<std::array<Tally, StyleCount>, PowerBands.size()>;

double Percent(double part, double whole) { return 100 * part / std::max(whole, 1.0); }

struct PaceMeasure {
  const char* Name;
  double (*Calculate)(const Summary&);
  int Decimals = 0;
};
constexpr PaceMeasure paceMeasures[] = {
    {"fallen summoners who lost their crowns within 12 s, in %",
     [](const Summary& battles) { return Percent(battles.QuickFalls, battles.Falls); }},
    {"second crowns lost within 8 s of the first, in %",
     [](const Summary& battles) { return Percent(battles.QuickSecondCrowns, battles.SecondCrowns); }},
    {"victories within 40 s without a lost crown, in %",
     [](const Summary& battles) { return Percent(battles.EasyVictories, battles.Won); }},
    {"battles in which the winner lost a crown, in %",
     [](const Summary& battles) { return Percent(battles.CloseVictories, battles.Battles); }},
    {"battles longer than 120 s, in %",
     [](const Summary& battles) { return Percent(battles.LongBattles, battles.Battles); }},
    {"longest time for which an attacked opponent summons nothing, in s",
     [](const Summary& battles) { return battles.Average(battles.Idle); }, 1},
};

// Prints how fast battles are decided and how opponents react, for each region and play style. The last column is the
// average of all regions except the first.
void PrintPace(const std::map<std::string, Row>& groups) {
  std::vector<std::string> regions;
  for (int region = 1; region <= 5; region++) {
    std::string name = fmt::format("region {}", region);
    if (groups.contains(name)) regions.push_back(name);
  }
  fmt::print("\n{:<65}", "Pace, if the player taps, plays casually, or thinks");
  for (const std::string& region : regions) fmt::print("  | {:<14}", region);
  fmt::print("  | regions 2 to 5\n");
  for (const PaceMeasure& measure : paceMeasures) {
    fmt::print("{:<65}", measure.Name);
    double sum = 0;
    int count = 0;
    for (const std::string& region : regions) {
      fmt::print("  |");
      for (const Summary& style : groups.at(region).Styles) {
        double value = measure.Calculate(style);
        fmt::print("{:5.{}f}", value, measure.Decimals);
        if (region == "region 1") continue;
        sum += value;
        count++;
      }
    }
    fmt::print("  |{:5.{}f}\n", sum / std::max(count, 1), measure.Decimals);
  }
}

// Prints the villains that sometimes play no card for so long that players would think they had given up.
void PrintSilentVillains(const Db::Data& data, const std::map<Position, Row>& missions) {
  constexpr int longestPause = 9'000;
  int villains = 0, silentVillains = 0;
  std::string list;
  for (const auto& [position, row] : missions) {
    const std::string& id = std::get<std::string>(position);
    if (!data.Missions[id].EnemyTeam) continue;  // A duel, with another player's team as the opponent.
    villains++;
    int silence = std::ranges::max(row.Styles, {}, &Summary::LongestSilence).LongestSilence;
    if (silence <= longestPause) continue;
    silentVillains++;
    list += fmt::format("{:<16}{:5.1f}\n", id, silence / 1000.0);
  }
  fmt::print("\nVillains that play nothing for more than 9 s, with their longest pause in s: {} of {}\n{}",
             silentVillains, villains, list);
}

// Prints how often the difficulty meter, which players see before a battle, is right: if one of two missions in a
// region is won clearly more often, its needle should be closer to the green end.
void PrintNeedle(const std::map<Position, Row>& missions) {
  constexpr double clearDifference = 8;  // In percentage points.
  std::map<std::string, Tally> regions;
  for (const auto& [easierPosition, easier] : missions) {
    for (const auto& [harderPosition, harder] : missions) {
      auto [league, tier, order, id] = easierPosition;
      bool isSameRegion = league == std::get<0>(harderPosition) && tier == std::get<1>(harderPosition);
      if (!isSameRegion || easier.WonPercent() - harder.WonPercent() < clearDifference) continue;
      regions[RegionName(league, tier)].Count(easier.Needle() > harder.Needle());
    }
  }
  fmt::print("\nPairs of missions in which the needle before the battle points to the easier one, in %\n");
  double sum = 0;
  for (const auto& [region, pairs] : regions) {
    fmt::print("{:<16}{:5.0f} of {} pairs\n", region, pairs.Percent(), pairs.Attempts);
    sum += pairs.Percent();
  }
  fmt::print("{:<16}{:5.0f}\n", "average", sum / double(std::max<size_t>(regions.size(), 1)));
}

// Prints the missions that are much harder than the others in their region. `groups` has to contain every region.
void PrintHardMissions(const std::map<Position, Row>& missions, const std::map<std::string, Row>& groups) {
  fmt::print("\nMissions that are won at least 20 points less often than the average of their region\n");
  for (size_t style = 0; style < StyleCount; style++) {
    fmt::print("{:<16}", styleNames[style]);
    for (const auto& [position, row] : missions) {
      const auto& [league, tier, order, id] = position;
      double difference = row.WonPercent(style) - groups.at(RegionName(league, tier)).WonPercent(style);
      if (difference <= -20) fmt::print(" {} {:.0f}", id, difference);
    }
    fmt::print("\n");
  }
}

void PrintResultsByPower(const ResultsByPower& resultsByPower) {
  fmt::print("\nBattles won in %, by the power of the player's team, divided by the opponent's\n{:<16}", "");
  for (const char* style : styleNames) fmt::print("{:>10}", style);
  fmt::print("{:>10}\n", "battles");
  for (size_t band = PowerBands.size(); band-- > 0;) {  // From the easiest to the hardest.
    fmt::print("from {:<11.2f}", PowerBands[band]);
    for (const Tally& tally : resultsByPower[band]) fmt::print("{:10.0f}", tally.Percent());
    fmt::print("{:10}\n", resultsByPower[band][Casual].Attempts);
  }
}

}  // namespace

void CompareMissions(const Db::Data& data, int battles, const std::string& filter) {
  if (battles < 1) throw Error("The number of battles has to be positive");
  const FirstAttempts attempts = PrepareBattles(data, size_t(battles), filter);
  const size_t thinkingBattles = size_t(battles * 3 + 9) / 10;  // Only 30 %, rounded up, because they take longest.
  struct Battle {
    const BattleSetup* Setup;
    size_t Number, Style;
    BattleStats Stats = {};
  };
  std::vector<Battle> allBattles;
  for (size_t style : {Thinking, Casual, Tapping}) {  // Thinking players take longest, so they go first.
    for (const auto& [mission, setups] : attempts) {
      for (const auto& [number, setup] : setups)
        if (style != Thinking || number < thinkingBattles) allBattles.push_back({&setup, number, style});
    }
  }
  ParallelFor(allBattles.size(), [&](size_t i) {
    allBattles[i].Stats = Fight(data, *allBattles[i].Setup, allBattles[i].Style, int(allBattles[i].Number) + 1);
  });

  std::map<Position, Row> missions;
  std::map<std::string, Row> groups;
  ResultsByPower resultsByPower;
  for (const auto& [setup, number, style, stats] : allBattles) {
    const Db::Mission& mission = *setup->Mission;
    std::string region = RegionName(mission.League, mission.Tier);
    missions[{mission.League, mission.Tier, mission.Order, mission.Id}].Add(style, *setup, stats);
    groups[region].Add(style, *setup, stats);
    groups[region + (setup->Conditions.Opponent ? " duels" : " villains")].Add(style, *setup, stats);
    if (region == "region 1" && !IsEasyStart(mission)) groups["region 1 rest"].Add(style, *setup, stats);
    resultsByPower[FindPowerBand(stats.PowerRatio)][style].Count(stats.Win == 1);
  }

  PrintHeader(battles, thinkingBattles);
  for (const auto& [position, row] : missions) row.Print(std::get<std::string>(position));
  for (const auto& [id, mission] : data.Missions) {
    if (IsSelected(mission, filter) && !attempts.contains(&mission)) fmt::print("{:<16} wasn't reached\n", id);
  }
  fmt::print("\n");
  for (const auto& [name, row] : groups) row.Print(name);
  PrintPace(groups);
  PrintSilentVillains(data, missions);
  PrintNeedle(missions);
  PrintHardMissions(missions, groups);
  PrintResultsByPower(resultsByPower);
}
