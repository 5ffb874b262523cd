#pragma once

#include <algorithm>
#include <array>
#include <functional>

#include "battle_bots.h"
#include "data/data.h"

using namespace App;

// Calls `work` for each index, in parallel. The environment variable JOBS sets the number of threads. By default, there
// is one per processor. If a call throws, skips the remaining indices and rethrows the first error.
void ParallelFor(size_t count, const std::function<void(size_t)>& work);

struct Outcome {
  Battle::MissionRecordData Record;
  int Crowns = 0, RightCrowns = 0;  // The left side's crowns, and the right side's.
  bool IsDecidedByMeteor = false;   // True if the meteor storm struck the final blow.
  bool IsTimeOver() const;          // True if time ran out, so that the crowns decide who won.
  double Win() const;               // 1 if the left side won, 0 if the right side did, and 0.5 for a draw.
  int Seconds() const { return Record.Events.back().Time / 1000; }
};

// How both sides play. `Right` is only used in Validation mode. In other modes, the game's AI plays the right side.
struct Bots {
  const PlayStyle* Left = &PlayStyles().front();
  const PlayStyle* Right = &PlayStyles().front();
  std::function<std::unique_ptr<Bot>(Battle::BattleLogic&, int seed)> MakeLeftBot = nullptr;  // Used instead of `Left`.
  bool IsLeftThinking = false;  // If true, the left side is a thinking player (see MakeThinker).
};

// Plays a battle to the end, without rendering. The bots use `seed` for their random decisions. `watch` is called
// before the battle begins.
Outcome PlayBattle(const std::function<Battle::BattleConfig()>& configure, int seed, const Bots& bots = {},
                   const std::function<void(Battle::BattleLogic&)>& watch = {},
                   const std::function<void()>& afterStep = {});

struct Tally {
  int Attempts = 0, Won = 0;
  void Count(bool isWon) {
    Attempts++;
    Won += isWon;
  }
  double Percent() const { return 100.0 * Won / std::max(Attempts, 1); }
};

// Battles are grouped by their power ratio: the power of the player's team, divided by that of the opponent's team.
// PowerBands contains the lowest ratio of each group.
inline constexpr std::array<double, 4> PowerBands = {0, 11.0 / 14, 33.0 / 37, 1.5};
size_t FindPowerBand(double powerRatio);  // Returns an index into PowerBands.

// Simulates many battles between random decks for each play style. Prints how often the decks with each card win: 50 %
// means that the card is as good as the others. Also finds the deck that wins most often with each style.
void CompareCards(const Db::Data& data, int battles, int level);

// Checks that no card is weaker than the same card one level lower, and that all perks are used. Prints the problems,
// and returns false if there are any.
bool CompareLevels(const Db::Data& data, int battles);

// For each mission on the map, prints how often tapping, casual and thinking players win their first attempt, and how
// these battles go. If `filter` isn't empty, only looks at missions whose ID contains it.
void CompareMissions(const Db::Data& data, int battles, const std::string& filter);

// Simulates new players who play every evening, following the rules of the game's server. There are groups of good
// players, clan members, beginners, children who only tap, and others. If `who` isn't empty, simulates only the groups
// whose name contains it. `first` is the number of the first player in each group. A player's number determines their
// random decisions.
void SimulatePlayers(const Db::Data& data, int players, int first, int battlesADay, int days, const std::string& who);
