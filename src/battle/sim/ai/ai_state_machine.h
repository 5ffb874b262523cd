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

// Plays a mission's enemy as its script says: how its units come depends on its state, and what happens in the battle
// leads from one state to the next.
class AIStateMachine : public AIModule {
public:
  // The team is the one that it brings into battle; the pattern has to outlive it.
  AIStateMachine(ComponentLookup& lookup, const Db::AI::ScriptedAIPattern& pattern, int summoner,
                 const std::vector<std::shared_ptr<UnitStats>>& team);

protected:
  void Update(const Lib::ECS::RunContext& context) override;

private:
  struct State {
    const Db::AI::AIState* definition = nullptr;
    int child = 0;  // A group state stands for one of its children at a time.
    const Db::AI::AIState& Current() const;
  };
  // What one transition of the current state waits for.
  struct Condition {
    const Db::AI::ScriptedAITransition* transition = nullptr;
    int killsLeft = 0;
    const std::string* victim = nullptr;  // None: anybody.
  };

  void SetNewState(int id, int transition);
  bool TriggerEvent(int transition);  // False when it leads nowhere.
  Condition CreateCondition(const Db::AI::ScriptedAITransition& transition) const;
  bool IsMet(const Condition& condition, int time);
  bool IsDamaged(int summoner, float ratio);
  bool HasCrossed(CombatSide side, float ratio);
  void OnStatsAdded(int entity);
  void OnHealthRemoved(int entity);
  bool MatchesKill(const Condition& condition, int victim) const;

  const Db::AI::ScriptedAIPattern& pattern;
  PressureAI ai;
  BattleRandom rng;
  std::map<int, State> states;
  State* current = nullptr;
  std::vector<Condition> conditions;  // One for each transition of the current state, in their order.
  int timeElapsed = 0;
  int timeAtReset = 0;  // When the state's own time began; 0 is with the next look at it.

  // Marks that were passed stay passed, in all states to come.
  float minimumHealthReached = 1;
  float maxDistanceReached = 0;
  bool firstPlayerUnitSpawned = false;
};

}  // namespace App::Battle::AISM
