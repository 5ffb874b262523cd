#include "battle/sim/ai/pressure_ai.h"

#include <numeric>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/processors/target_memory.h"
#include "data/scripted_ai.h"

namespace App::Battle::AISM {

namespace {

constexpr int MinFrequency = 30;  // Milliseconds. Intervals up to this length are ignored, so the card isn't repeated.
constexpr float ReferenceTeamSize = 5;

template <class T>
T ValueOrDefault(const std::vector<T>& list, size_t index) {
  return index < list.size() ? list[index] : T();
}

}  // namespace

PressureAI::PressureAI(ComponentLookup& lookup, int summoner, const std::vector<std::shared_ptr<UnitStats>>& team)
    : lookup(lookup), summoner(summoner) {
  for (const auto& stats : team) slots.push_back({.stats = stats});
}

void PressureAI::SetPressure(int currentTime, const Db::AI::AIState& state) {
  auto ratioSum = float(std::accumulate(state.Ratios.begin(), state.Ratios.end(), 0));
  for (size_t i = 0; i < slots.size(); i++) {
    Slot& slot = slots[i];
    slot.nextSpawn.reset();
    // For example, 1 for each of five cards with the same ratio, and 5 if only this card is played.
    float relativeShare = float(ValueOrDefault(state.Ratios, i)) / ratioSum * ReferenceTeamSize;
    bool isPlayed = state.Pressure > 0 && relativeShare > 0;  // Also false if all ratios are 0, which yields NaN.
    if (!isPlayed) continue;
    slot.interval = Truncate(float(slot.stats->AICooldown) / state.Pressure / relativeShare);
    Schedule(slot, currentTime, /*immediately*/ ValueOrDefault(state.ImmediateSpawns, i));
  }
}

void PressureAI::SetDirectSpawns(int currentTime, const Db::AI::AIState& state) {
  for (size_t i = 0; i < slots.size(); i++) {
    slots[i].nextSpawn.reset();
    // Despite its name, FixedSpawnRate contains intervals in seconds.
    slots[i].interval = ToMilliseconds(ValueOrDefault(state.FixedSpawnRate, i));
    Schedule(slots[i], currentTime, /*immediately*/ ValueOrDefault(state.ImmediateSpawns, i));
  }
}

void PressureAI::UpdateUnitLevel(size_t slotIndex, int levelChange) {
  std::shared_ptr<UnitStats>& stats = slots.at(slotIndex).stats;
  int newLevel = std::max(1, stats->Level + levelChange);  // CreateFromDifferentLevel only limits high levels.
  stats = lookup.Logic->Config.UnitStatsFactory.CreateFromDifferentLevel(*stats, newLevel);
  lookup.Logic->CompileSkills(*stats);
}

void PressureAI::Schedule(Slot& slot, int time, bool immediately) {
  if (immediately) slot.nextSpawn = time + 1;  // Due in the next simulation step.
  else if (slot.interval > MinFrequency) slot.nextSpawn = time + slot.interval;
}

void PressureAI::Update(int frameTime) {
  timeElapsed += frameTime;
  for (Slot& slot : slots) {
    bool isDue = slot.nextSpawn && *slot.nextSpawn < timeElapsed;
    if (!isDue || !lookup.Manager.CanCreateUnit()) continue;
    slot.nextSpawn.reset();
    Spawn(slot);
    // The spawn may have triggered a transition to another state, which has already set a new time.
    if (!slot.nextSpawn) Schedule(slot, timeElapsed, /*immediately*/ false);
  }
}

void PressureAI::Spawn(const Slot& slot) {
  if (!slot.stats->EffectOnly) {
    lookup.Factory->CreateUnit(summoner, slot.stats);
    lookup.Animation.StartStateTransition(summoner, AnimationStates::CharacterSummon);
    return;
  }
  // Cast the spell on the foremost unit of the side that it affects. NearestTargetFor finds the opponents of a side, so
  // pass the opposing side.
  CombatSide opposingSide = slot.stats->EffectStats->Friendly ? CombatSide::Player : CombatSide::Enemy;
  float start = lookup.Position[lookup.GetPlayer(opposingSide)];
  int target = lookup.TargetMemory->NearestTargetFor(opposingSide, start, /*targetable*/ true);
  lookup.Factory->CreateEffect(summoner, target, slot.stats->EffectStats);
  lookup.Animation.StartStateTransition(summoner, AnimationStates::CharacterCast);
}

}  // namespace App::Battle::AISM
