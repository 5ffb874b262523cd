#pragma once

#include <functional>
#include <optional>
#include <span>

#include "battle/scenario/scenario.h"

// How a simulated player decides when to play a card, and which one.
struct PlayStyle {
  enum class CardChoice {
    Any,         // A random card in the hand. Waits until there is enough energy for it.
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

// Creates a bot that plays like a beginner. It waits for `reactionMs` milliseconds before each card, or up to twice as
// long. Every fifth card is a random one that can be played.
std::unique_ptr<Bot> MakeBeginner(App::Battle::BattleLogic& battle, int reactionMs, int seed);

// Creates a bot that plays like a child, who only taps. It tries to play a card every 1 to 2.5 seconds, and usually
// aims spells roughly at where the nearest enemy was. It waits for the most expensive card in `patience` percent of the
// cases.
std::unique_ptr<Bot> MakeChild(App::Battle::BattleLogic& battle, int patience, int seed);

// Creates a bot that plays the four cards in turn, without looking, as soon as there is enough energy. Spells hit the
// middle of the lane.
std::unique_ptr<Bot> MakeTapper(App::Battle::BattleLogic& battle);

// A battle without rendering.
struct HeadlessBattle {
  explicit HeadlessBattle(App::Battle::BattleConfig config);
  App::Battle::NullBattleFactory Visuals;
  App::Battle::BattleLogic Logic;
};

// Creates a bot that thinks ahead. Every 2.5 to 3.7 seconds, it tries out each card that can be played, and waiting:
// for each, a copy of the battle goes on for 18 seconds. It picks the best result, with small random errors.
// `startBattle` has to create the same battle again, because a copy repeats everything that has happened so far.
std::unique_ptr<Bot> MakeThinker(App::Battle::BattleLogic& battle, int seed,
                                 std::function<std::unique_ptr<HeadlessBattle>()> startBattle);

// Returns the position where a spell reaches the most units, or nothing if these are fewer than `fewestTargets`.
// `onlyFighting` ignores walking units.
std::optional<float> FindSpellTarget(App::Battle::BattleLogic& battle, int summoner, int spell, int fewestTargets,
                                     bool onlyFighting);
