#pragma once

#include <functional>

#include "battle_bots.h"
#include "data/data.h"

using namespace App;

int ThreadCount();  // As many as the machine has, or as JOBS says.

void ParallelFor(size_t count, const std::function<void(size_t)>& work);  // Among so many threads.

struct Outcome {
  Battle::MissionRecordData Record;
  int Crowns = 0, RightCrowns = 0;  // Of the left side and the right one.
  bool IsTimeOver() const;          // Then the crowns decide.
  double Win() const;               // Of the left side. It is half of one when nobody has won.
  int Seconds() const { return Record.Events.back().Time / 1000; }
};

// Who plays the left side, and the right one where the game's own mind doesn't.
struct Bots {
  const PlayStyle* Left = &PlayStyles().front();
  const PlayStyle* Right = &PlayStyles().front();
  std::function<std::unique_ptr<Bot>(Battle::BattleLogic&, int seed)> MakeLeftBot = nullptr;  // On the left instead.
};

// A battle that is played to its end without a picture. `prepare` sets up who meets whom.
Outcome PlayBattle(const Db::Data& data, const Db::CustomSettings& rules, int seed,
                   const std::function<void(Battle::BattleConfig&)>& prepare, const Bots& people = {},
                   const std::function<void(Battle::BattleLogic&)>& watch = {});

// How often decks with each card win, in many battles of decks by lot: with 50 % it's as good as the others. People of
// all habits play them, and each looks for the deck that wins most.
void CompareCards(const Db::Data& data, int battles, int level);

// Whether every card of every level holds its own against the same card one level lower. Tells which ones don't.
bool CompareLevels(const Db::Data& data, int battles);

// New players go over the map, evening after evening, by the rules of the game's server: good ones, members of a clan,
// beginners, children who only tap and others; or only those in whose name is `who`.
void SimulatePlayers(const Db::Data& data, int players, int first, int battlesADay, int days, const std::string& who);
