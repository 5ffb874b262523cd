#pragma once

#include <functional>
#include <optional>
#include <span>

#include "battle/scenario/scenario.h"

// How a simulated player decides when to play a card, and which one.
struct PlayStyle {
  enum class CardChoice {
    Any,         // A random card from the hand. Waits until there is enough energy for it.
    Affordable,  // A random card that can be played now.
    Strong,      // The most expensive card that can be played now.
    Counter      // A card that beats the nearest enemy, or a random one if there is none.
  };
  const char* Name;
  CardChoice Choice = CardChoice::Any;
  // Saves energy until it is nearly full or an enemy is near, and then spends it.
  bool IsPatient = false;
  bool ShouldUseGameAi = false;  // Leaves the choice to the game's AI.
};

// Returns all play styles. The first one doesn't prefer any cards, and the last one leaves the choice to the game's AI.
std::span<const PlayStyle> PlayStyles();

// Plays one side of a battle.
class Bot {
public:
  virtual ~Bot() = default;
  virtual void Think() = 0;
};
std::unique_ptr<Bot> MakeBot(App::Battle::BattleLogic& battle, int summoner, const PlayStyle& playStyle, int seed);

// Creates a bot that plays like a beginner. Before each card, it waits for `reactionMs` milliseconds or up to twice as
// long. The game's AI chooses the cards, except that every fifth one is a random card that can be played.
std::unique_ptr<Bot> MakeBeginner(App::Battle::BattleLogic& battle, int reactionMs, int seed);

// Creates a bot that plays like a child, who only taps. It tries to play a card every 1 to 2.5 seconds, and usually
// aims spells roughly at where the nearest enemy was. In `patience` percent of cases, it saves energy for its most
// expensive card.
std::unique_ptr<Bot> MakeChild(App::Battle::BattleLogic& battle, int patience, int seed);

// Creates a bot that blindly plays the four cards in turn, each as soon as there is enough energy. It aims spells at
// the middle of the lane.
std::unique_ptr<Bot> MakeTapper(App::Battle::BattleLogic& battle);

// A battle without rendering.
struct HeadlessBattle {
  explicit HeadlessBattle(App::Battle::BattleConfig config);
  App::Battle::NullBattleFactory Visuals;
  App::Battle::BattleLogic Logic;
};

// Creates a bot that looks ahead. Every 2.5 to 3.7 seconds, it considers playing each available card, or waiting. For
// each option, it simulates the next 18 seconds in a copy of the battle. It picks the option with the best result, with
// small random errors. `startBattle` has to create the same battle again, in its initial state. The bot then replays
// all moves to get a copy of the current state.
std::unique_ptr<Bot> MakeThinker(App::Battle::BattleLogic& battle, int seed,
                                 std::function<std::unique_ptr<HeadlessBattle>()> startBattle);

// Returns the position where a spell reaches the most units, or nullopt if it can't reach at least `fewestTargets`.
// With `onlyFighting`, walking units don't count.
std::optional<float> FindSpellTarget(App::Battle::BattleLogic& battle, int summoner, int spell, int fewestTargets,
                                     bool onlyFighting);
