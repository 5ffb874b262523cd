#pragma once

#include <span>

#include "battle/sim/battle_logic.h"

// How somebody plays a battle: when a card comes, and which.
struct Habit {
  enum class Tastes {
    Any,     // One of the hand, and waits until it can be paid.
    Lit,     // One of those that can be paid.
    Strong,  // The dearest of those.
    Answer   // Who beats the nearest foe.
  };
  const char* Name;
  Tastes Taste = Tastes::Any;
  bool IsPatient = false;     // Waits until energy is full or somebody is near, and then plays several at once.
  bool HasGamesMind = false;  // Leaves the choice to the game's own mind.
};

// The first one is who likes no card better than others.
std::span<const Habit> Habits();

// Plays one side of a battle.
class Person {
public:
  virtual ~Person() = default;
  virtual void Think() = 0;
};
std::unique_ptr<Person> MakePerson(App::Battle::BattleLogic& battle, int summoner, const Habit& habit, int seed);

// Looks around for `look` milliseconds before each card, or up to twice as long, and every fifth is just one that has lit up.
std::unique_ptr<Person> MakeBeginner(App::Battle::BattleLogic& battle, int look, int seed);

// Only taps: every 1 to 2.5 seconds a card that has lit up, and a spell roughly to where the nearest foe was. So many
// times in a hundred they wait for the dearest card.
std::unique_ptr<Person> MakeChild(App::Battle::BattleLogic& battle, int patience, int seed);
