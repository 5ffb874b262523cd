#include "battle/sim/processors/statuses.h"

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_params.h"
#include "battle/sim/death_recorder.h"
#include "battle/sim/hits.h"
#include "battle/sim/status_manager.h"

namespace App::Battle::Processors {

namespace {
constexpr int SlideDuration = 1000;  // Milliseconds.
constexpr float SlideSpeed = 0.005F;
}  // namespace

void LinkTimedStatusesWithTime(ComponentLookup& lookup) {
  auto changeSpeed = [&lookup](int entity, float movement, float attack) {
    if (movement == attack) lookup.Time.IncreaseAllBy(entity, movement);
    else lookup.Time.IncreaseMovementBy(entity, movement);
  };
  // While a unit has the status, `movement` and `attack` are added to its speed factors. `attack` has to be equal to
  // `movement` or 0.
  auto link = [changeSpeed](Components::StatusComponentList& status, float movement, float attack) {
    status.OnAdded.Add([=](int entity) { changeSpeed(entity, movement, attack); });
    status.OnRemoved.Add([=](int entity) { changeSpeed(entity, -movement, -attack); });
  };
  link(lookup.StatusBerserk, lookup.StatusBerserk.Factor, lookup.StatusBerserk.Factor);
  link(lookup.StatusSlow, -lookup.StatusSlow.Factor, -lookup.StatusSlow.Factor);
  link(lookup.StatusHaste, lookup.StatusHaste.Factor, 0);
  link(lookup.StatusFear, lookup.GlobalParams->FearMovementCoef, 0);

  auto switchSide = [&lookup](int entity, int duration) {
    lookup.StatusManager->Disable(entity, duration);
    lookup.Team[entity] = FlipSide(lookup.Team[entity]);
  };
  constexpr int pause = 50;  // Milliseconds. The unit can't act for a moment when mind control begins.
  lookup.StatusMindControl.OnAdded.Add([=](int entity) { switchSide(entity, pause); });
  lookup.StatusMindControl.OnRemoved.Add([=](int entity) { switchSide(entity, 0); });
}

DurationStatusEffectProcessor::DurationStatusEffectProcessor(ComponentLookup& lookup, UnitStatuses status)
    : GameProcessor(lookup, {lookup.StatusManager->GetList(status)}), status(status) {}

void DurationStatusEffectProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    // A listener may have removed the status since the run started, and reading a missing status throws.
    if (!Lookup.StatusManager->HasStatus(entity, status)) continue;
    const Components::StatusInfo& info = Lookup.StatusManager->GetList(status)[entity];
    // Despite its name, Duration is the time at which the status ends.
    if (context.TotalTime >= info.Duration && !info.Aura) Lookup.StatusManager->RemoveStatus(entity, status);
  }
}

StatusDamageProcessor::StatusDamageProcessor(ComponentLookup& lookup, UnitStatuses status, float healthPercent,
                                             float harmlessPower)
    : GameProcessor(lookup, {lookup.StatusManager->GetList(status), lookup.Health}, {lookup.Character}),
      statuses(lookup.StatusManager->GetList(status)),
      healthPercent(healthPercent),
      harmlessPower(harmlessPower) {}

void StatusDamageProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    // This unit may have been killed earlier in this loop, for example if the damage made another unit explode.
    if (!Lookup.Health.Has(entity) || !statuses.Has(entity) || statuses[entity].Power <= harmlessPower) continue;
    float damage = healthPercent * float(Lookup.Stats[entity]->Health);
    Lookup.DamageApplicator->ReduceHealth(context, /*attacker*/ -1, entity, Truncate(std::max(1.0F, damage)),
                                          /*skipSkills*/ false, /*spellSource*/ false);
  }
}

void StunnedProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    const Components::Stunned stun = Lookup.Stunned[entity];
    SlideBack(entity, context.TotalTime - stun.Start);
    if (stun.End < context.TotalTime) EndStun(entity);
  }
}

void StunnedProcessor::SlideBack(int entity, int elapsed) {
  int stunDuration = Lookup.Stats[entity]->StunDuration;
  if (stunDuration <= 0) return;
  if (elapsed >= SlideDuration) {
    if (Lookup.Moving.Has(entity)) Lookup.Moving.RemoveComponent(entity);
    return;
  }
  // The speed drops quickly at first, and then more and more slowly. It would only reach 0 at the end of the stun, but
  // the slide ends earlier.
  float remainingStun = 1.0F - float(elapsed) / float(stunDuration);
  auto speedFactor = float(Power(double(remainingStun), 10));
  if (speedFactor > 0.9F) speedFactor = 0;  // The unit stands still for a moment after the hit.
  Lookup.Moving[entity].Speed = speedFactor * -SlideSpeed * Forward(Lookup.Team[entity]);
}

void StunnedProcessor::EndStun(int entity) {
  if (Lookup.Moving.Has(entity)) Lookup.Moving.RemoveComponent(entity);
  Lookup.Stunned.RemoveComponent(entity);
  if (Lookup.Health.Has(entity)) return;
  // The unit is dead. DamageApplicator::Kill only stunned it to keep its body on the lane for a while.
  Lookup.DeathRecorder->AddSoul(Lookup.Team[entity], Lookup.Stats[entity]);
  Lookup.Manager.DeleteEntity(entity);
}

void IdlingProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    Lookup.Idling.CountDown(entity, Scale(Lookup.Time[entity].Attack, context.FrameTime));
  }
}

}  // namespace App::Battle::Processors
