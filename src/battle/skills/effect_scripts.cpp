#include "battle/skills/effect_scripts.h"

#include <algorithm>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/battle_params.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/hits.h"
#include "battle/sim/processors/moving.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/skill_logic.h"
#include "battle/sim/status_manager.h"
#include "battle/skills/filters.h"

namespace App::Battle::Processors::EffectLogic {
namespace {

using Lib::ECS::EntityList;
using Skills::unitOnly;

class EffectScript : public IEffectLogic {
public:
  explicit EffectScript(BattleLogic& battle) : battle(battle), lookup(battle.Lookup) {}
  bool IsFinished(const RunContext&, int entity) override { return Progress(entity) == 1; }

protected:
  const EffectStats& Stats(int entity) const { return *lookup.EffectStats[entity]; }
  int& Progress(int entity) const { return lookup.EffectProgress[entity].Progress; }
  int Age(const RunContext& context, int entity) const {
    return context.TotalTime - lookup.EffectProgress[entity].StartTime;
  }
  float GetSummonerPosition(CombatSide side) const { return lookup.Position[lookup.GetPlayer(side)]; }

  // Returns the current position of the target, or the effect's own position if it has no target.
  float CenterPosition(int entity) const {
    return lookup.Position[lookup.Target.Has(entity) ? lookup.Target[entity] : entity];
  }

  void NotifyProgress(int entity) const {
    int target = lookup.Target.Has(entity) ? lookup.Target[entity] : -1;
    lookup.EffectForwarder->OnEffectProgress(entity, target, Stats(entity), lookup.EffectProgress[entity]);
  }
  void DealDamage(const RunContext& context, int attacker, int target, int amount, bool isSpell = false) const {
    lookup.DamageApplicator->ReduceHealth(context, attacker, target, amount, /*skipSkills*/ false, isSpell);
  }

  BattleLogic& battle;
  ComponentLookup& lookup;
};

// A spell cast with a card or by a unit. It takes effect after a delay, and in most cases only once.
class PlayerSpell : public EffectScript {
public:
  PlayerSpell(BattleLogic& battle, int delay) : EffectScript(battle), delay(delay) {}
  void Update(const RunContext& context, int entity) override {
    if (Age(context, entity) <= delay) return;
    NotifyProgress(entity);
    ApplySpell(context, entity);
  }

protected:
  virtual void ApplySpell(const RunContext& context, int entity) = 0;
  const int delay;

  // Returns the opponents of `side` within the spell's range.
  EntityList FindTargets(CombatSide side, int entity, bool includeSummoners = false) const {
    return lookup.TargetMemory->GetAllTargetsFor(side, CenterPosition(entity), Stats(entity).Range,
                                                 includeSummoners ? nullptr : unitOnly.get());
  }
  EntityList FindAllies(int entity) const { return FindTargets(FlipSide(lookup.Team[entity]), entity); }
};

class DamageSpell : public PlayerSpell {
public:
  // If `spareSummoners` is true, the spell deals at most 1 damage to summoners.
  DamageSpell(BattleLogic& battle, int delay, bool spareSummoners = true)
      : PlayerSpell(battle, delay), shouldSpareSummoners(spareSummoners) {}

protected:
  void ApplySpell(const RunContext& context, int entity) override {
    int power = Stats(entity).Power;
    for (int target : FindTargets(lookup.Team[entity], entity, lookup.GlobalParams->SpellDamageOnPlayers)) {
      bool isSpared = shouldSpareSummoners && lookup.IsCharacter(target);
      if (isSpared) DealDamage(context, entity, target, std::min(1, power / 2));
      else DealDamage(context, entity, target, power, /*isSpell*/ true);
    }
    Progress(entity) = 1;
  }

private:
  const bool shouldSpareSummoners;
};

// Heals once per second.
class HealingSpell : public PlayerSpell {
public:
  using PlayerSpell::PlayerSpell;
  bool IsFinished(const RunContext&, int entity) override { return Progress(entity) >= Stats(entity).Duration / 1000; }

protected:
  void ApplySpell(const RunContext& context, int entity) override {
    // If the target has died, continue at the position where it died.
    if (lookup.Target.Has(entity) && !lookup.Health.Has(lookup.Target[entity])) {
      lookup.Position[entity] = CenterPosition(entity);
      lookup.Target.RemoveComponent(entity);
    }
    int elapsedSeconds = (Age(context, entity) - delay) / 1000;
    if (Progress(entity) != elapsedSeconds) return;  // Progress is the number of times that the spell has healed.
    for (int target : FindAllies(entity)) lookup.HealApplicator->Heal(target, Stats(entity).Power);
    Progress(entity)++;
  }
};

class StatusSpell : public PlayerSpell {
public:
  StatusSpell(BattleLogic& battle, int delay, UnitStatuses status) : PlayerSpell(battle, delay), status(status) {}

protected:
  void ApplySpell(const RunContext& context, int entity) override {
    bool isHostile = StatusManager::IsStatusHostile(status);
    for (int target : isHostile ? FindTargets(lookup.Team[entity], entity) : FindAllies(entity)) {
      lookup.StatusManager->AddStatus(target, status, Stats(entity).Duration, context.TotalTime, 0);
    }
    Progress(entity) = 1;
  }

private:
  const UnitStatuses status;
};

// Damages all opposing units inside the zone at short intervals.
class EffectDamageZone : public EffectScript {
public:
  using EffectScript::EffectScript;
  void Update(const RunContext& context, int entity) override {
    const EffectStats& stats = Stats(entity);
    auto& zone = lookup.EffectProgress[entity];
    if (zone.Progress == Waiting) {
      if (Age(context, entity) <= stats.Delay) return;
      // Makes the zone deal damage for the first time in the next simulation step.
      zone.LastTriggerTime = context.TotalTime - tickMs;
      zone.Progress = Active;
    } else if (zone.Progress == Active) {
      int dueTime = zone.LastTriggerTime + tickMs;
      if (dueTime < context.TotalTime) {
        zone.LastTriggerTime = dueTime;
        DamageUnits(context, entity);
      }
      if (SaturatingAdd(zone.StartTime, stats.Duration) < dueTime) zone.Progress = Over;
    }
  }
  bool IsFinished(const RunContext&, int entity) override { return Progress(entity) == Over; }

private:
  static constexpr int tickMs = 200;
  enum { Waiting, Active, Over };
  void DamageUnits(const RunContext& context, int entity) const {
    auto targets = lookup.TargetMemory->GetAllTargetsFor(lookup.Team[entity], lookup.Position[entity],
                                                         Stats(entity).Range, unitOnly.get());
    for (int target : targets) DealDamage(context, entity, target, Stats(entity).Power);
  }
};

// A thrown flask that breaks, leaving a pool that damages units.
class EffectMonkeyAcid : public EffectScript {
public:
  using EffectScript::EffectScript;
  void Update(const RunContext& context, int entity) override {
    if (Progress(entity) != 0 || Age(context, entity) <= delay) return;
    Progress(entity) = 1;
    if (!battle.Manager.CanCreateEntity()) return;
    const EffectStats& acid = Stats(entity);
    auto pool = std::make_shared<EffectStats>(EffectStats{.Name = "PoisonPool",
                                                          .Id = acid.Id,
                                                          .Type = "DamageZone",
                                                          .Friendly = acid.Friendly,
                                                          .VisualLevel = acid.VisualLevel,
                                                          .Power = acid.Power,
                                                          .ChargeUpTime = acid.ChargeUpTime,
                                                          .Duration = acid.Duration,
                                                          .Count = acid.Count,
                                                          .Cooldown = acid.Cooldown,
                                                          .Range = acid.Range,
                                                          .Positional = true});
    lookup.Factory->CreateEffect(entity, -1, pool);
  }

private:
  static constexpr int delay = 500;
};

// A whirlwind that crosses the lane, pushing along any opposing units in its path. Progress stores its previous
// position as (position + 1000) * 1000, and is 0 until the whirlwind has started.
class EffectWhirlwind : public EffectScript {
public:
  using EffectScript::EffectScript;
  void Update(const RunContext&, int entity) override {
    CombatSide side = lookup.Team[entity];
    float position = lookup.Position[entity];
    float forward = Forward(side);
    if (Progress(entity) == 0) {
      lookup.Moving.AddComponent(
          entity, {.Speed = forward * lookup.GlobalParams->HurricaneSpeed, .Destination = position + forward * 20});
    } else {
      float previousPosition = float(Progress(entity)) / 1000 - 1000;
      float left = std::min(previousPosition, position) - reach;
      float right = std::max(previousPosition, position) + reach;
      for (int target : lookup.TargetMemory->GetAllTargets(side, left, right, unitOnly.get())) {
        PushUnit(target, position + forward * reach);
      }
    }
    Progress(entity) = Truncate((position + 1000) * 1000);
    lookup.EffectForwarder->OnEffectMovement(entity, position, Stats(entity));
  }
  bool IsFinished(const RunContext& context, int entity) override {
    return Age(context, entity) > Stats(entity).Duration;
  }

private:
  static constexpr float reach = 0.2F;
  void PushUnit(int target, float position) const {
    if (lookup.Stats[target]->HasPerk("#Unmovable"))
      return lookup.SkillLogic->OnPerkActed("#Unmovable", Skills::SkillEvents::None, target, -1);
    lookup.Cooldown.AddOrUpdate(target, 500);
    if (lookup.Moving.Has(target)) lookup.Moving.RemoveComponent(target);
    lookup.Position[target] = lookup.Movement->TrimBattleRange(position, lookup.Team[target]);
  }
};

// Follows a digging unit and hits opponents above it. Progress(entity) is an integer, so it stores the unit's previous
// position multiplied by 1000.
class EffectBarrelDwarf : public EffectScript {
public:
  using EffectScript::EffectScript;
  void Update(const RunContext& context, int entity) override {
    auto* barrel = GetParams(entity);
    if (!barrel) return;
    float position = lookup.Position[barrel->Source];
    if (barrel->Started) {
      float previousPosition = float(Progress(entity)) / 1000;
      float left = std::min(previousPosition, position) - reach;
      float right = std::max(previousPosition, position) + reach;
      for (int target : lookup.TargetMemory->GetAllTargets(lookup.Team[entity], left, right)) {
        if (barrel->AffectedUnits.insert(target).second) HitUnit(context, entity, *barrel, target);
      }
    }
    barrel->Started = true;
    Progress(entity) = Truncate(position * 1000);
  }

  // Ends when the unit has died, or has passed the opposing summoner.
  bool IsFinished(const RunContext&, int entity) override {
    const auto* barrel = GetParams(entity);
    if (!barrel || !lookup.Health.Has(barrel->Source)) return true;
    float position = float(Progress(entity)) / 1000;
    return lookup.Team[entity] == CombatSide::Player ? position > GetSummonerPosition(CombatSide::Enemy) + 1
                                                     : position < GetSummonerPosition(CombatSide::Player) - 1;
  }

private:
  static constexpr float reach = 0.2F;
  // Returns null for a spell card that happens to have the same type.
  EffectBarrelParams* GetParams(int entity) const {
    return static_cast<EffectBarrelParams*>(Stats(entity).Extras.get());
  }
  void HitUnit(const RunContext& context, int entity, const EffectBarrelParams& barrel, int target) const {
    if (barrel.IgnoreCharacter && lookup.IsCharacter(target)) return;
    DealDamage(context, -1, target, Stats(entity).Power);
    if (!lookup.IsUnit(target)) return;
    if (barrel.KnockbackRange > 0) lookup.DamageApplicator->AddKnockback(target, context, barrel.KnockbackRange);
    if (barrel.SlowDuration > 0 && lookup.Health.Has(target) && !lookup.StatusUnstoppable.Has(target)) {
      lookup.StatusManager->AddStatus(target, UnitStatuses::Slow, barrel.SlowDuration, context.TotalTime, 0);
    }
  }
};

// Base class for effects that drop meteors. All meteors share the record `meteor`, so a change to its power also
// affects meteors that are still falling.
class MeteorShower : public EffectScript {
protected:
  explicit MeteorShower(BattleLogic& battle) : EffectScript(battle) {
    meteor->Name = meteor->Id = meteor->Type = "MeteorStormStrike";
    meteor->Duration = 466;
    meteor->Range = 2;
  }
  // Drops a meteor at a random position between the summoners, or up to `margin` beyond them.
  void LaunchMeteor(int entity, float margin) {
    float left = GetSummonerPosition(CombatSide::Player) - margin;
    float right = GetSummonerPosition(CombatSide::Enemy) + margin;
    auto position = float(left + battle.Rng.NextDouble() * double{right - left});
    if (battle.Manager.CanCreateEntity()) lookup.Factory->CreateEffect(CombatSide::Neutral, position, meteor);
    Progress(entity)++;
  }
  std::shared_ptr<EffectStats> meteor = std::make_shared<EffectStats>();
};

// Ends battles that take too long: after a warning, meteors fall until somebody wins. Progress is first Waiting, then
// Readying, and then the number of meteors launched so far.
class MeteorStorm : public MeteorShower {
public:
  explicit MeteorStorm(BattleLogic& battle) : MeteorShower(battle) {}
  void Update(const RunContext& context, int entity) override {
    if (!lookup.Health.Has(battle.PlayerId) || !lookup.Health.Has(battle.EnemyId)) return;
    const EffectStats& storm = Stats(entity);
    int timeSinceStart = Age(context, entity) - storm.ChargeUpTime;
    if (Progress(entity) == Waiting) {
      if (timeSinceStart <= -warningMs) return;
      meteor->Power = storm.Power;
      NotifyStormProgress(entity);
      Progress(entity) = Readying;
    } else if (Progress(entity) == Readying) {
      if (timeSinceStart <= 0) return;
      NotifyStormProgress(entity);
      Progress(entity) = 0;
      ScaleMeteorRate();
    } else if (IsMeteorReady(timeSinceStart, Progress(entity))) {
      LaunchMeteor(entity, margin);
    }
  }
  bool IsFinished(const RunContext&, int) override { return false; }

private:
  using enum Components::EffectProgress::MeteorStormPhases;
  static constexpr int warningMs = 5000;
  static constexpr float margin = 2;

  void NotifyStormProgress(int entity) const {
    lookup.EffectForwarder->OnEffectProgress(-1, -1, Stats(entity), lookup.EffectProgress[entity]);
  }
  // Adapts the interval between meteors to the length of the lane: the longer the lane, the more often meteors fall.
  // Half of the interval is divided by the lane's relative length, and the other half stays the same. Despite its name,
  // MeteorFrequency is this interval.
  void ScaleMeteorRate() const {
    constexpr double usualLaneLength = 20;
    double laneLength =
        double{GetSummonerPosition(CombatSide::Enemy) + margin} - (GetSummonerPosition(CombatSide::Player) - margin);
    int& frequency = lookup.GlobalParams->MeteorFrequency;
    double halfInterval = frequency * 0.5;
    frequency = Truncate(halfInterval / (laneLength / usualLaneLength) + halfInterval);
  }
  bool IsMeteorReady(int timeSinceStart, int launchedCount) const {
    const GlobalBattleParams& params = *lookup.GlobalParams;
    float rate = params.MeteorInitialRateCoef +
                 std::min(params.MeteorMaxRateCoef, float(launchedCount) / params.MeteorMaxRateTime);
    int dueMeteors = Scale(rate, timeSinceStart) / std::max(params.MeteorFrequency, 1);
    return dueMeteors >= launchedCount;  // If several meteors are due at once, they fall one after the other.
  }
};

class MeteorSwarm : public MeteorShower {
public:
  explicit MeteorSwarm(BattleLogic& battle) : MeteorShower(battle) {}
  void Update(const RunContext& context, int entity) override {
    const EffectStats& swarm = Stats(entity);
    if (swarm.Frequency < 1) return;
    int dueMeteors = Age(context, entity) / swarm.Frequency;  // Frequency is the time between two meteors.
    if (Progress(entity) >= dueMeteors) return;
    meteor->Power = swarm.Power;
    LaunchMeteor(entity, 0);
  }
  bool IsFinished(const RunContext& context, int entity) override {
    return Age(context, entity) > Stats(entity).Duration;
  }
};

class MeteorStormStrike : public EffectScript {
public:
  using EffectScript::EffectScript;
  void Update(const RunContext& context, int entity) override {
    const EffectStats& meteor = Stats(entity);
    if (Age(context, entity) <= meteor.Duration) return;
    NotifyProgress(entity);
    float position = lookup.Position[entity];
    for (int target : lookup.TargetMemory->GetAllTargets(position - meteor.Range, position + meteor.Range)) {
      DealDamage(context, -1, target, meteor.Power);
    }
    Progress(entity) = 1;
  }
};

// Creates the unit of a card that can be placed anywhere on the lane.
class SummonUnit : public EffectScript {
public:
  using EffectScript::EffectScript;
  void Update(const RunContext& context, int entity) override {
    if (Age(context, entity) <= Stats(entity).Duration) return;
    auto unit = Stats(entity).PlacedUnit.lock();
    if (unit && battle.Manager.CanCreateEntity()) lookup.Factory->SpawnUnitAt(entity, unit, lookup.Position[entity]);
    Progress(entity) = 1;
  }
};

}  // namespace

void StatusHex::Update(const RunContext& context, int entity) {
  constexpr int applied = 1, finished = 2;  // The values of Progress after the initial 0.
  auto& progress = lookup.EffectProgress[entity];
  if (progress.Progress >= applied) {
    if (context.TotalTime > SaturatingAdd(progress.StartTime, duration)) progress.Progress = finished;
    return;
  }
  EntitySet livingUnits = lookup.Manager.Select(Lib::ECS::Filter::CreateFilter({lookup.Stats, lookup.Health}));
  for (int target : livingUnits) {
    if (lookup.Team[target] == lookup.Team[entity] || !lookup.Stats[target]->Targettable) continue;
    lookup.StatusManager->AddStatus(target, status, duration, context.TotalTime, power);
  }
  progress.Progress = applied;
}

void AddScripts(BattleLogic& battle, EffectProgressProcessor& effects) {
  // The numbers are the delays, in milliseconds, between the start of a spell and its effect.
  effects.Add("Healing", std::make_unique<HealingSpell>(battle, 500));
  effects.Add("FirePillar", std::make_unique<DamageSpell>(battle, 100));
  effects.Add("Meteor", std::make_unique<DamageSpell>(battle, 100));
  effects.Add("Lightning", std::make_unique<DamageSpell>(battle, 1000));
  effects.Add("Hurricane", std::make_unique<EffectWhirlwind>(battle));
  effects.Add("Slow", std::make_unique<StatusSpell>(battle, 800, UnitStatuses::Slow));
  effects.Add("Freeze", std::make_unique<StatusSpell>(battle, 200, UnitStatuses::Frozen));
  effects.Add("Poison", std::make_unique<StatusSpell>(battle, 800, UnitStatuses::Poison));
  effects.Add("Shield", std::make_unique<StatusSpell>(battle, 800, UnitStatuses::Invulnerable));
  effects.Add("Battlerage", std::make_unique<StatusSpell>(battle, 500, UnitStatuses::Berserk));
  effects.Add("Invulnerability", std::make_unique<StatusSpell>(battle, 500, UnitStatuses::Invulnerable));
  effects.Add("SummonUnit", std::make_unique<SummonUnit>(battle));
  effects.Add("MonkeyAcid", std::make_unique<EffectMonkeyAcid>(battle));
  effects.Add("DamageZone", std::make_unique<EffectDamageZone>(battle));
  effects.Add("MeteorStorm", std::make_unique<MeteorStorm>(battle));
  effects.Add("MeteorStormStrike", std::make_unique<MeteorStormStrike>(battle));
  effects.Add("Barrel", std::make_unique<EffectBarrelDwarf>(battle));
  effects.Add("GroundSpikes", std::make_unique<DamageSpell>(battle, 200, /*spareSummoners*/ false));
  effects.Add("MeteorSwarm", std::make_unique<MeteorSwarm>(battle));
}

}  // namespace App::Battle::Processors::EffectLogic
