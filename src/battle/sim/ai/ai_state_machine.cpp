#include "battle/sim/ai/ai_state_machine.h"

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/hits.h"
#include "battle/sim/processors/target_memory.h"
#include "data/scripted_ai.h"

namespace App::Battle::AISM {

using Db::AI::AIState;
using Db::AI::ScriptedAIEvent;
using Db::AI::ScriptedAITransition;

namespace {

// Returns true if the score has reached the threshold. A threshold that doesn't fit into an int is never reached.
bool IsReached(int score, float threshold) {
  return threshold < 2147483648.0F && score >= Round(std::max(threshold, 0.0F));
}

}  // namespace

const AIState& AIStateMachine::State::Current() const {
  return definition->ChildStates.empty() ? *definition : definition->ChildStates[size_t(childIndex)];
}

AIStateMachine::AIStateMachine(ComponentLookup& lookup, const Db::AI::ScriptedAIPattern& pattern, int summoner,
                               const std::vector<std::shared_ptr<UnitStats>>& team)
    : AIModule(lookup),
      pattern(pattern),
      pressureAI(lookup, summoner, team),
      rng(lookup.Logic->Rng.CreateNewFromSameSeed()) {
  for (const auto& [id, definition] : pattern.States) {
    // A group state begins with its first child, and is stored under that child's ID.
    State state{.definition = &definition};
    states.emplace(state.Current().Id, state);
  }
  if (states.empty()) throw BattleConfigException("The scripted AI \"" + pattern.Name + "\" has no states.");
  lookup.Stats.OnAdded.Add<&AIStateMachine::OnStatsAdded>(this);
  lookup.Health.OnRemoved.Add<&AIStateMachine::OnHealthRemoved>(this);
  bool isKnown = pattern.States.contains(pattern.BeginningState) && states.contains(pattern.BeginningState);
  SetNewState(isKnown ? pattern.BeginningState : states.begin()->first, -1);
}

void AIStateMachine::Update(const Lib::ECS::RunContext& context) {
  bool areBothAlive = Lookup.Health.Has(Lookup.Logic->EnemyId) && Lookup.Health.Has(Lookup.Logic->PlayerId);
  if (!areBothAlive) return;
  timeElapsed = context.TotalTime;
  if (timeAtReset == 0) timeAtReset = timeElapsed;  // The current state begins now.
  for (size_t i = 0; i < conditions.size(); i++) {
    if (!IsMet(conditions[i], timeElapsed)) continue;
    TriggerEvent(int(i));
    break;  // TriggerEvent may have replaced the conditions.
  }
  pressureAI.Update(context.FrameTime);
}

bool AIStateMachine::TriggerEvent(int transitionIndex) {
  const ScriptedAITransition& definition = *conditions[size_t(transitionIndex)].transition;
  const std::vector<int>& randomStates = definition.NextRandomState;
  int nextState = definition.NextState;
  if (!randomStates.empty()) nextState = randomStates[size_t(rng.Next(int(randomStates.size())))];
  // An ID that is too high is ignored even if the state exists, which can happen if the IDs have gaps.
  bool isIdTooHigh = nextState >= int(states.size());
  if (isIdTooHigh || !states.contains(nextState)) return false;
  SetNewState(nextState, transitionIndex);
  EventReporter& events = Lookup.Logic->Events;
  events.OnAIStateMachineChanged(Lookup.Visual[Lookup.Logic->EnemyId], nextState);
  return true;
}

void AIStateMachine::SetNewState(int id, int transitionIndex) {
  if (transitionIndex > AIState::ChildTransitions) {  // Selects a child of the current group state and ignores `id`.
    if (transitionIndex < int(currentState->definition->ChildStates.size())) currentState->childIndex = transitionIndex;
  } else {
    currentState = &states.at(id);
    currentState->childIndex = 0;
  }
  const AIState& state = currentState->Current();
  timeAtReset = 0;  // The next Update sets it.
  conditions.clear();
  for (const ScriptedAITransition& transition : state.Transitions) conditions.push_back(CreateCondition(transition));
  if (pattern.DirectSpawnRate) pressureAI.SetDirectSpawns(timeElapsed, state);
  else pressureAI.SetPressure(timeElapsed, state);
}

// Creates a condition from a transition of the current state. The parameter of a kill condition combines two numbers.
// The lowest 8 bits are the number of kills. The next 8 bits are the 1-based index of a card in the AI's team, or 0 for
// any card.
AIStateMachine::Condition AIStateMachine::CreateCondition(const ScriptedAITransition& transition) const {
  Condition condition{.transition = &transition};
  if (transition.Event == ScriptedAIEvent::AIUnitKilled || transition.Event == ScriptedAIEvent::EnemyUnitKilled) {
    int killsAndCard = Truncate(transition.Param);
    condition.killsLeft = killsAndCard & 255;
    if (auto cardNumber = size_t(killsAndCard >> 8 & 255)) {
      static const std::string noUnit;
      const auto& team = Lookup.Logic->Config.Enemy.Team;
      condition.victim = cardNumber <= team.size() ? &team[cardNumber - 1]->Id : &noUnit;
    }
  }
  return condition;
}

bool AIStateMachine::IsMet(const Condition& condition, int time) {
  float param = condition.transition->Param;
  // In the names of the events, "AI" means the scripted summoner, and "Enemy" means the player. HasCrossed expects the
  // side that the units approach, so AIUnitReached passes the player's side.
  switch (condition.transition->Event) {
    case ScriptedAIEvent::AIDamaged: return IsDamaged(Lookup.Logic->EnemyId, param);
    case ScriptedAIEvent::EnemyDamaged: return IsDamaged(Lookup.Logic->PlayerId, param);
    case ScriptedAIEvent::AIUnitReached: return HasCrossed(CombatSide::Player, param);
    case ScriptedAIEvent::EnemyUnitReached: return HasCrossed(CombatSide::Enemy, param);
    case ScriptedAIEvent::TimeElapsed: return time - timeAtReset > ToMilliseconds(param);
    case ScriptedAIEvent::TotalTimeElapsed:
    case ScriptedAIEvent::GroupTimeElapsed: return time > ToMilliseconds(param);  // Both use the total time.
    case ScriptedAIEvent::TotalDamageReceived: return IsReached(Lookup.DamageApplicator->PlayerDamageCounter, param);
    case ScriptedAIEvent::HunterScoreReached: return IsReached(Lookup.DamageApplicator->HunterScore, param);
    default: return false;  // The others are handled by OnStatsAdded and OnHealthRemoved.
  }
}

// Returns true if the summoner's remaining health, as a fraction, is below `ratio` and below the value at which this
// function last returned true for either summoner.
bool AIStateMachine::IsDamaged(int summoner, float ratio) {
  if (ratio <= 0.001F) ratio = 1;  // The ratio isn't set, so any damage counts.
  float healthShare = float(Lookup.Health[summoner]) / float(Lookup.Character[summoner]->Health);
  if (!(healthShare < ratio && healthShare < minimumHealthReached)) return false;
  minimumHealthReached = healthShare;
  return true;
}

// Returns true if the foremost opponent of `side` has covered more than `ratio` of the lane. Returns false if an
// earlier call has already found a unit of either side beyond `ratio`, so each ratio counts at most once.
bool AIStateMachine::HasCrossed(CombatSide side, float ratio) {
  if (!Lookup.TargetMemory->IsTargetAvailableFor(side)) return false;
  int length = Lookup.Logic->Config.Level.Distance;
  float frontPosition =
      Lookup.TargetMemory->NearestTargetPosFor(side, Lookup.Position[Lookup.GetPlayer(side)], /*targetable*/ true);
  float distanceFromLeftEnd = frontPosition + float(length / 2);
  float distanceCovered = distanceFromLeftEnd / float(length);
  if (side == CombatSide::Player) distanceCovered = 1 - distanceCovered;  // Its opponents come from the right.
  if (maxDistanceReached > ratio) return false;
  maxDistanceReached = std::max(maxDistanceReached, distanceCovered);
  return distanceCovered > ratio;
}

void AIStateMachine::OnStatsAdded(int entity) {
  if (firstPlayerUnitSpawned || Lookup.Team[entity] == CombatSide::Enemy) return;
  for (size_t i = 0; i < conditions.size(); i++) {
    // In the name of this event, "Enemy" means the player.
    if (conditions[i].transition->Event != ScriptedAIEvent::FirstEnemyUnitSpawned) continue;
    firstPlayerUnitSpawned = true;
    TriggerEvent(int(i));
    return;
  }
}

void AIStateMachine::OnHealthRemoved(int entity) {
  if (!Lookup.IsUnit(entity)) return;
  for (size_t i = 0; i < conditions.size(); i++) {
    if (!MatchesKill(conditions[i], entity)) continue;
    conditions[i].killsLeft--;
    if (conditions[i].killsLeft > 0) continue;
    if (TriggerEvent(int(i))) return;  // The conditions have been replaced.
  }
}

// Returns true if the victim's death counts towards the condition. A unit under mind control counts for its original
// side. Conditions can only name cards in the AI's team, so the card is ignored if the unit was fighting for the player
// when it died.
bool AIStateMachine::MatchesKill(const Condition& condition, int victim) const {
  ScriptedAIEvent event = condition.transition->Event;
  if (event != ScriptedAIEvent::AIUnitKilled && event != ScriptedAIEvent::EnemyUnitKilled) return false;
  // CombatSide::Enemy is the side of the AI. But in EnemyUnitKilled, the enemy is the player.
  CombatSide originalSide = event == ScriptedAIEvent::AIUnitKilled ? CombatSide::Enemy : CombatSide::Player;
  CombatSide finalSide = Lookup.StatusMindControl.Has(victim) ? FlipSide(originalSide) : originalSide;
  bool matchesCard =
      finalSide == CombatSide::Player || !condition.victim || Lookup.Stats[victim]->Id == *condition.victim;
  return matchesCard && Lookup.Team[victim] == finalSide && condition.killsLeft > 0;
}

}  // namespace App::Battle::AISM
