#pragma once

#include <span>

#include "battle/sim/battle_logic.h"

// How somebody plays a battle: when a card comes, and which.
struct PlayStyle {
  enum class CardChoice {
    Any,         // One of the hand, and waits until it can be paid.
    Affordable,  // One of those that can be paid.
    Strong,      // The dearest of those.
    Counter      // Who beats the nearest foe.
  };
  const char* Name;
  CardChoice Choice = CardChoice::Any;
  bool IsPatient = false;  // Waits until energy is full or somebody is near, and then plays several at once.
  bool IsGameAi = false;   // Leaves the choice to the game's own mind.
};

// The first one is who likes no card better than others.
std::span<const PlayStyle> PlayStyles();

// Plays one side of a battle.
class Bot {
public:
  virtual ~Bot() = default;
  virtual void Think() = 0;
};
std::unique_ptr<Bot> MakeBot(App::Battle::BattleLogic& battle, int summoner, const PlayStyle& playStyle, int seed);

// Looks around for `look` milliseconds before each card, or up to twice as long, and every fifth is just one that has lit up.
std::unique_ptr<Bot> MakeBeginner(App::Battle::BattleLogic& battle, int look, int seed);

// Only taps: every 1 to 2.5 seconds a card that has lit up, and a spell roughly to where the nearest foe was. So many
// times in a hundred they wait for the dearest card.
std::unique_ptr<Bot> MakeChild(App::Battle::BattleLogic& battle, int patience, int seed);
