#pragma once

#include <map>
#include <vector>

#include "battle/sim/ai/ai_module.h"
#include "battle/sim/ai/pressure_ai.h"
#include "battle/sim/random.h"

namespace App::Db::AI {
struct AIState;
struct ScriptedAIPattern;
struct ScriptedAITransition;
}  // namespace App::Db::AI

namespace App::Battle::AISM {

// Plays a mission's enemy according to its script. The current state determines how often units appear, and battle
// events trigger transitions between states.
class AIStateMachine : public AIModule {
public:
  // `team` contains the cards that the AI plays. `pattern` must outlive this object.
  AIStateMachine(ComponentLookup& lookup, const Db::AI::ScriptedAIPattern& pattern, int summoner,
                 const std::vector<std::shared_ptr<UnitStats>>& team);

protected:
  void Update(const Lib::ECS::RunContext& context) override;

private:
  struct State {
    const Db::AI::AIState* definition = nullptr;
    int childIndex = 0;  // The index of the active child, if this is a group state.
    const Db::AI::AIState& Current() const;
  };
  // Wraps a transition of the current state, and tracks what still has to happen before it is taken.
  struct Condition {
    const Db::AI::ScriptedAITransition* transition = nullptr;
    int killsLeft = 0;
    const std::string* victim = nullptr;  // Null if any unit counts.
  };

  void SetNewState(int id, int transitionIndex);
  bool TriggerEvent(int transitionIndex);  // Returns false if the next state doesn't exist.
  Condition CreateCondition(const Db::AI::ScriptedAITransition& transition) const;
  bool IsMet(const Condition& condition, int time);
  bool IsDamaged(int summoner, float ratio);
  bool HasCrossed(CombatSide side, float ratio);
  void OnStatsAdded(int entity);
  void OnHealthRemoved(int entity);
  bool MatchesKill(const Condition& condition, int victim) const;

  const Db::AI::ScriptedAIPattern& pattern;
  PressureAI pressureAI;
  BattleRandom rng;
  std::map<int, State> states;
  State* currentState = nullptr;
  std::vector<Condition> conditions;  // One for each transition of the current state, in the same order.
  int timeElapsed = 0;
  int timeAtReset = 0;  // When the current state began. 0 until the next Update sets it.

  // These aren't reset when the state changes.
  float minimumHealthReached = 1;
  float maxDistanceReached = 0;
  bool firstPlayerUnitSpawned = false;
};

}  // namespace App::Battle::AISM
