/*
 * Turns the simulation's events about entity IDs into events about visuals for the rest of the
 * game. The constructor subscribes to the component lists and to the classes that deal with
 * damage, effects, energy and time. The handlers look up the visuals, mirror positions where
 * necessary and raise the public events. Some handlers drop an event if there is no visual, others
 * pass null on. The subscriptions hold this object's address, so it must stay in place for as long
 * as their sources can raise events.
 */
#include "battle/sim/event_reporter.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"
#include "battle/sim/energy_tweaker.h"
#include "battle/sim/hits.h"
#include "battle/sim/manual_targeting.h"
#include "battle/sim/processors/effect_progress.h"
#include "battle/sim/processors/moving.h"
#include "battle/sim/skill_logic.h"
#include "battle/sim/status_manager.h"

namespace App::Battle {

namespace {

// Passes the arguments on unchanged. The lambda keeps a reference to `destination`, so that event
// must exist for as long as `source` can be raised.
template <class... Args>
void ForwardEvent(Event<Args...>& source, Event<Args...>& destination) {
  source.Add([&destination](Args... args) { destination(args...); });
}

}  // namespace

// Don't reorder these subscriptions: the screens rely on the resulting order of the events.
EventReporter::EventReporter(ComponentLookup& lookup, EnergyTweaker& energy, Processors::TimePhaseProcessor& timePhases)
    : lookup(lookup) {
  // Capturing the `lookup` parameter by reference binds to the object behind it, so the lambda
  // stays valid after the constructor returns. PlayerId is read on each call, not when
  // subscribing.
  auto isPlayer = [&lookup](int entity) { return entity == lookup.Logic->PlayerId; };

  // The visual is looked up while the event is being raised, so the entity must still have its
  // Visual component at that time.
  lookup.Manager.OnEntityDestroyed.Add([this](int entity) {
    if (IVisualUnit* visual = VisualOf(entity)) OnEntityDestroyed(visual);
  });
  lookup.Visual.OnAdded.Add<&EventReporter::VisualAdded>(this);
  lookup.Health.OnRemoved.Add<&EventReporter::HealthRemoved>(this);
  lookup.Charging.OnChargedUp.Add([this, isPlayer](int entity) {
    if (isPlayer(entity)) OnPlayerEnergyFull();
  });
  lookup.Attacking.OnAdded.Add<&EventReporter::UnitAttacking>(this);

  DamageApplicator& damage = *lookup.DamageApplicator;
  damage.OnDamaged.Add<&EventReporter::UnitDamaged>(this);
  damage.OnCriticallyDamaged.Add<&EventReporter::UnitCriticallyDamaged>(this);
  damage.OnEnergyForDamage.Add([this](int summoner, float energy) { OnEnergyForDamage(VisualOf(summoner), energy); });
  ForwardEvent(damage.OnDamageCounterChange, OnDamageCounterChange);
  ForwardEvent(damage.OnHunterCounterChange, OnHunterCounterChange);
  ForwardEvent(damage.OnScoreIncreased, OnScoreIncreased);
  ForwardEvent(damage.OnUnitKilledUnit, OnUnitKilledUnit);
  lookup.HealApplicator->OnHealed.Add<&EventReporter::UnitHealed>(this);
  lookup.HitCalculator->OnHit.Add<&EventReporter::Hit>(this);
  lookup.HitCalculator->OnSplashHit.Add(
      [this](int attacker, float pos) { OnSplashHit(VisualOf(attacker), ToViewPosition(pos)); });
  lookup.Movement->OnUnitOutOfBounds.Add([this](int entity) {
    if (IVisualUnit* visual = VisualOf(entity)) OnUnitOutOfBounds(visual);
  });

  for (int i = 1; i < UnitStatusCount; i++) {  // Skips UnitStatuses::None.
    auto status = static_cast<UnitStatuses>(i);
    auto& list = lookup.StatusManager->GetList(status);
    list.OnAdded.Add([this, status](int entity) { StatusApplied(entity, status); });
    list.OnRemoved.Add([this, status](int entity) { StatusRemoved(entity, status); });
  }
  lookup.Aura.OnAuraAdded.Add<&EventReporter::AuraAdded>(this);
  lookup.Aura.OnRemoved.Add<&EventReporter::AuraRemoved>(this);

  Processors::EffectProgressProcessor& effects = *lookup.EffectForwarder;
  effects.OnUnitAoECast.Add<&EventReporter::UnitCastAoE>(this);
  effects.OnUnitCast.Add([this](const std::string& effect, int source, int target) {
    // Wraps the target in an array because OnUnitCast also serves casts with several targets. The
    // array only lives during this call, so listeners must not keep the span.
    IVisualUnit* const targets[] = {VisualOf(target)};
    OnUnitCast(effect, VisualOf(source), targets);
  });
  lookup.SkillLogic->OnPerkActed.Add([this](const std::string& perk, Skills::SkillEvents event, int unit, int other) {
    OnPerkActed(perk, event, VisualOf(unit), VisualOf(other));
  });
  energy.OverdriveOn.Add([this, isPlayer](int summoner) {
    if (isPlayer(summoner)) OnPlayerOverchargeOn();
  });
  energy.OverdriveOff.Add([this, isPlayer](int summoner) {
    if (isPlayer(summoner)) OnPlayerOverchargeOff();
  });
  energy.NonLinearEnergyStageChanged.Add([this, isPlayer](int summoner, int stage) {
    if (isPlayer(summoner)) OnPlayerNonLinearEnergyStageChange(stage);
  });
  lookup.EffectProgress.OnAdded.Add<&EventReporter::EffectAdded>(this);
  effects.OnEffectProgress.Add([this](int source, int target, const EffectStats& stats, const auto& progress) {
    // `source` is the effect's entity here. The test for -1 comes first so that EffectStats is
    // never indexed with it. `this->` is necessary because the constructor's parameter hides the
    // member and isn't captured.
    bool isHidden = source != -1 && this->lookup.EffectStats[source]->LogicOnly;
    if (!isHidden) OnEffectProgressed(VisualOf(source), VisualOf(target), stats, progress);
  });
  effects.OnEffectMovement.Add<&EventReporter::EffectMoved>(this);
  effects.OnEffectEnded.Add<&EventReporter::EffectStopped>(this);

  lookup.Time.OnChanged.Add<&EventReporter::UpdateTimeScale>(this);
  lookup.Animation.OnChanged.Add(
      [this](int entity, AnimationStates) { UpdateTimeScale(entity, this->lookup.Time[entity]); });
  ForwardEvent(lookup.TargetingTracker->OnManualTargettingEffectStarted, OnManualTargettingEffectStarted);
  ForwardEvent(lookup.TargetingTracker->OnManualTargettingTriggered, OnManualTargettingTriggered);
  ForwardEvent(lookup.TargetingTracker->OnManualTargettingEffectStopped, OnManualTargettingEffectStopped);
  timePhases.OnTimePhaseChanged.Add<&EventReporter::TimePhaseChanged>(this);
  // Both events can share a handler because it reads the current side from Team. Team must
  // therefore be up to date before either event is raised.
  lookup.StatusMindControl.OnAdded.Add<&EventReporter::SwitchTeam>(this);
  lookup.StatusMindControl.OnRemoved.Add<&EventReporter::SwitchTeam>(this);
}

IVisualUnit* EventReporter::VisualOf(int entity) const {
  return lookup.Visual.Has(entity) ? lookup.Visual[entity] : nullptr;
}

int EventReporter::GetOwner(int entity) const {
  CombatSide side = lookup.Team[entity];
  return side == CombatSide::Neutral ? -1 : lookup.GetPlayer(side);
}

// Mirrors around 0: if the sides are flipped, 3.5 becomes -3.5.
float EventReporter::ToViewPosition(float pos) const { return lookup.Logic->FlippedSides ? -pos : pos; }

// Runs as soon as Visual is added, so Health and Team must already be there. The health at this
// moment also becomes the visual's maximum. It is set before the created event so that listeners
// can read it, while statuses and auras are reported afterwards, when listeners already know the
// visual.
void EventReporter::VisualAdded(int entity) {
  IVisualUnit* visual = lookup.Visual[entity];
  if (lookup.IsProjectile(entity)) {
    OnProjectileCreated(visual);
  } else {
    visual->Health = visual->MaxHealth = lookup.Health[entity];
    if (lookup.IsCharacter(entity)) OnCharacterCreated(visual);
    else OnUnitCreated(visual, VisualOf(GetOwner(entity)));
  }
  // Perks can give a unit statuses and auras before it has a visual. Report them now.
  for (int i = 1; i < UnitStatusCount; i++) {  // Skips UnitStatuses::None.
    auto status = static_cast<UnitStatuses>(i);
    if (lookup.StatusManager->GetList(status).Has(entity)) StatusApplied(entity, status);
  }
  if (!lookup.Aura.Has(entity)) return;
  for (size_t i = 0; i < lookup.Aura[entity].size(); i++) AuraAdded(entity, int(i));
}

void EventReporter::UnitAttacking(int entity) { OnUnitAttacking(VisualOf(entity), VisualOf(lookup.Target[entity])); }

void EventReporter::Hit(int attacker, int target) { OnHit(VisualOf(attacker), VisualOf(target)); }

void EventReporter::UpdateVisualHealth(int entity) {
  if (IVisualUnit* visual = VisualOf(entity)) visual->Health = lookup.Health[entity];
}

void EventReporter::UnitDamaged(int entity, int amount) {
  UpdateVisualHealth(entity);
  RecordDamage(entity, amount);
  OnUnitDamaged(VisualOf(entity), amount);
}

// Unlike in UnitDamaged, the event comes before RecordDamage, so listeners hear of a critical hit
// before anything that RecordDamage sets off.
void EventReporter::UnitCriticallyDamaged(int entity, int amount) {
  UpdateVisualHealth(entity);
  OnUnitCriticallyDamaged(VisualOf(entity), amount);
  RecordDamage(entity, amount);
}

void EventReporter::UnitHealed(int entity) {
  UpdateVisualHealth(entity);
  OnUnitHealed(VisualOf(entity));
}

void EventReporter::StatusApplied(int entity, UnitStatuses status) {
  // Statuses applied before the entity has a visual are dropped here, and VisualAdded reports them
  // later.
  if (!OnStatusApplied.HasListeners() || !lookup.Visual.Has(entity)) return;
  const Components::StatusComponentList& list = lookup.StatusManager->GetList(status);
  // The factor belongs to the list, not to the entity, so all entities with this status share it.
  // Other statuses report 0.
  float factor = status == UnitStatuses::Slow || status == UnitStatuses::Berserk ? list.Factor : 0;
  int endTime = list[entity].Duration;  // Despite its name, Duration is a point in time.
  // For example, an end time of 12000 at a PlayTime of 9500 leaves 2500 milliseconds.
  int remainingTime = endTime - lookup.Logic->PlayTime;
  OnStatusApplied(lookup.Visual[entity], status, factor, remainingTime);
}

void EventReporter::StatusRemoved(int entity, UnitStatuses status) {
  if (IVisualUnit* visual = VisualOf(entity)) OnStatusRemoved(visual, status);
}

void EventReporter::AuraAdded(int entity, int index) {
  const Components::AuraInfo& aura = lookup.Aura[entity].at(size_t(index));
  if (aura.Range == 0) return;  // Auras added by EntityFactory have no range and no effect.
  if (IVisualUnit* visual = VisualOf(entity)) OnAuraAdded(visual, aura.AuraType, aura.Status, aura.Range);
}

void EventReporter::AuraRemoved(int entity) {
  IVisualUnit* visual = VisualOf(entity);
  if (!visual || !OnAuraRemoved.HasListeners()) return;
  for (const Components::AuraInfo& aura : lookup.Aura[entity]) OnAuraRemoved(visual, aura.AuraType, aura.Status);
}

// Picks the factor that fits the current animation. With Attack 1.5 and Movement 0.5, the idle,
// attacking and special states get 1.5, running gets 0.5 and the others get 1.
void EventReporter::UpdateTimeScale(int entity, Components::Times times) {
  IVisualUnit* visual = VisualOf(entity);
  if (!visual || !OnUnitTimeSpeedChanged.HasListeners()) return;
  using enum AnimationStates;
  // Animation is added after Visual, so it can be absent here. The speed is 1 in that case.
  AnimationStates state = lookup.Animation.Has(entity) ? lookup.Animation[entity].CurrentState : None;
  float speed = 1;
  if (state == ToIdle || state == ToAttacking || state == ToSpecial) speed = times.Attack;
  else if (state == ToRunning) speed = times.Movement;
  OnUnitTimeSpeedChanged(visual, speed);
}

void EventReporter::SwitchTeam(int entity) { OnTeamSwitched(VisualOf(entity), lookup.Team[entity]); }

// EffectAdded and EffectStopped both use this test to choose between the attached and the
// positional events. For the end of an effect to match its start, its side and its Positional flag
// must not change in between, and both components must still exist when it ends.
bool EventReporter::IsAttached(int effect) const {
  return GetOwner(effect) != -1 && !lookup.EffectStats[effect]->Positional;
}

void EventReporter::EffectAdded(int effect) {
  const EffectStats& stats = *lookup.EffectStats[effect];
  if (stats.LogicOnly) return;
  if (!IsAttached(effect)) return OnPositionalEffectStarted(effect, ToViewPosition(lookup.Position[effect]), stats);
  int target = lookup.Target.Has(effect) ? lookup.Target[effect] : -1;
  // Effects have no visuals of their own, so the summoner of the effect's side is reported
  // instead.
  OnEffectStarted(VisualOf(GetOwner(effect)), VisualOf(target), stats);
}

void EventReporter::EffectMoved(int effect, float pos, const EffectStats& stats) {
  bool isHidden = lookup.EffectStats[effect]->LogicOnly;
  if (!isHidden && stats.Positional) OnPositionalEffectMoved(effect, ToViewPosition(pos), stats);
}

void EventReporter::EffectStopped(int effect, int target, const EffectStats& stats) {
  if (stats.LogicOnly) return;
  if (IsAttached(effect)) OnEffectEnded(VisualOf(effect), VisualOf(target), stats);
  else OnPositionalEffectEnded(effect, stats);
}

void EventReporter::UnitCastAoE(const std::string& effect, int source, const Lib::ECS::EntityList& targets) {
  if (!OnUnitCast.HasListeners()) return;
  // A fixed array avoids a heap allocation per cast. Of 14 targets, only the first 10 are
  // reported. Slots from `count` on stay uninitialized, so the span must end there.
  std::array<IVisualUnit*, MaxAoECastTargets> visuals;
  int count = std::min(targets.Size(), MaxAoECastTargets);
  for (int i = 0; i < count; i++) visuals[size_t(i)] = VisualOf(targets[i]);
  OnUnitCast(effect, VisualOf(source), {visuals.data(), size_t(count)});
}

// Doesn't mirror `pos`, because both events carry lane positions.
void EventReporter::SkillUsed(int source, const std::string& type, float pos) {
  int owner = GetOwner(source);
  if (owner == lookup.Logic->PlayerId) OnPlayerSkillUsed(type, pos);
  else if (owner == lookup.Logic->EnemyId) OnEnemySkillUsed(type, pos);
}

// Call this only after the entity has got its visual, because the event is dropped otherwise and
// VisualAdded doesn't repeat it.
void EventReporter::PerkButtonAdded(int entity, const std::string& perkId) {
  if (IVisualUnit* visual = VisualOf(entity)) OnPerkButtonAdded(visual, perkId);
}

void EventReporter::PerkButtonRemoved(int entity) {
  if (IVisualUnit* visual = VisualOf(entity)) OnPerkButtonRemoved(visual);
}

}  // namespace App::Battle
