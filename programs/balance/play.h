#pragma once

#include <functional>

#include "battle/sim/battle_logic.h"
#include "data/data.h"

using namespace App;

int Threads();  // As many as the machine has, or as JOBS says.

// The log of a battle that is played to its end without a picture. `prepare` sets up who meets whom. The game's own
// mind plays the left side, unless nobody plays the right one (Validation): then both play their cards in turn. Who is
// new looks around for `look` milliseconds before each card, or up to twice as long.
Battle::MissionRecordData PlayBattle(const Db::Data& data, const Db::CustomSettings& rules, int seed,
                                     const std::function<void(Battle::BattleConfig&)>& prepare, int look = 0,
                                     const std::function<void(Battle::BattleLogic&)>& watch = {});

// Of the left side. It is half of one when the time was over.
double Win(const Battle::MissionRecordData& record);
int Seconds(const Battle::MissionRecordData& record);

// How often decks with each card win, in many battles of random decks: with 50 % it's as good as the others.
void CompareCards(const Db::Data& data, int battles);

// Whether every card of every level holds its own against the same card one level lower. Tells which ones don't.
bool CompareLevels(const Db::Data& data, int battles);

// New players go over the map, battle after battle, by the rules of the game's server: good ones and beginners.
void SendPlayers(const Db::Data& data, int players, int first, int battlesADay, int days);
