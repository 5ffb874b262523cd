#include "battle/sim/ai/pressure_ai.h"

#include <algorithm>
#include <numeric>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/processors/target_memory.h"
#include "data/scripted_ai.h"

namespace App::Battle::AISM {

namespace {

constexpr int MinFrequency = 30;      // Milliseconds. Cards with intervals up to this length aren't repeated.
constexpr float DefenceDistance = 5;  // Units within this distance of the summoner count as close.
constexpr float ReferenceTeamSize = 5;

template <class T>
T ValueOrDefault(const std::vector<T>& list, size_t index) {
  return index < list.size() ? list[index] : T();
}

}  // namespace

PressureAI::PressureAI(ComponentLookup& lookup, int summoner, const std::vector<std::shared_ptr<UnitStats>>& team,
                       const std::vector<float>& defenceRates)
    : lookup(lookup), summoner(summoner) {
  for (size_t i = 0; i < team.size(); i++) {
    slots.push_back({.stats = team[i], .defenceInterval = ToMilliseconds(ValueOrDefault(defenceRates, i))});
  }
}

void PressureAI::SetPressure(int currentTime, const Db::AI::AIState& state) {
  auto ratioSum = float(std::accumulate(state.Ratios.begin(), state.Ratios.end(), 0));
  for (size_t i = 0; i < slots.size(); i++) {
    Slot& slot = slots[i];
    slot.nextSpawn.reset();
    // 1 for each of five cards with the same ratio, and 5 if only this card is played.
    float relativeShare = float(ValueOrDefault(state.Ratios, i)) / ratioSum * ReferenceTeamSize;
    bool isPlayed = state.Pressure > 0 && relativeShare > 0;  // Also false for NaN, if all ratios are 0.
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
  bool isDefenceless = IsDefenceless();
  for (Slot& slot : slots) {
    bool isDue = slot.nextSpawn && *slot.nextSpawn < timeElapsed;
    bool isDefending = isDefenceless && slot.defenceInterval > 0 && slot.nextDefence <= timeElapsed;
    bool shouldSpawn = isDue || isDefending;
    if (!shouldSpawn || !lookup.Manager.CanCreateUnit()) continue;
    if (isDefending) slot.nextDefence = timeElapsed + slot.defenceInterval;
    slot.nextSpawn.reset();
    Spawn(slot);
    // The spawn may have led to another state, which has already set a new time.
    if (!slot.nextSpawn) Schedule(slot, timeElapsed, /*immediately*/ false);
  }
}

// Returns true if opponents are close to the summoner, but none of its own units.
bool PressureAI::IsDefenceless() const {
  CombatSide side = lookup.Team[summoner];
  float position = lookup.Position[summoner];
  auto opponents = lookup.TargetMemory->GetAllTargetsFor(side, position, DefenceDistance);
  if (opponents.Empty()) return false;
  auto defenders = lookup.TargetMemory->GetAllTargetsFor(FlipSide(side), position, DefenceDistance);
  return std::ranges::none_of(defenders, [this](int entity) { return lookup.IsUnit(entity); });
}

void PressureAI::Spawn(const Slot& slot) {
  if (!slot.stats->EffectOnly) {
    lookup.Factory->CreateUnit(summoner, slot.stats);
    lookup.Animation.StartStateTransition(summoner, AnimationStates::CharacterSummon);
    return;
  }
  // Cast the spell on the foremost unit of the side that it affects. NearestTargetFor finds the opponents of a side, so
  // pass the other one.
  CombatSide opposingSide = slot.stats->EffectStats->Friendly ? CombatSide::Player : CombatSide::Enemy;
  float start = lookup.Position[lookup.GetPlayer(opposingSide)];
  int target = lookup.TargetMemory->NearestTargetFor(opposingSide, start, /*targetable*/ true);
  lookup.Factory->CreateEffect(summoner, target, slot.stats->EffectStats);
  lookup.Animation.StartStateTransition(summoner, AnimationStates::CharacterCast);
}

}  // namespace App::Battle::AISM
