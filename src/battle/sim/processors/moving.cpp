#include "battle/sim/processors/moving.h"

#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"

namespace App::Battle::Processors {

namespace {
constexpr float MaxDistance = 50;  // Entities farther away are deleted, regardless of the lane's length.
}

void MovingProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    float& position = Lookup.Position[entity];
    if (std::abs(position) > MaxDistance) {
      if (Lookup.Stats.Has(entity) && Lookup.Health.Has(entity)) OnUnitOutOfBounds(entity);
      Lookup.Manager.DeleteEntity(entity);
      continue;
    }
    const Components::Movement& movement = Lookup.Moving[entity];
    int time = Scale(Lookup.Time[entity].Movement, context.FrameTime);
    position += movement.Speed * float(time);
    bool hasArrived = (movement.Speed > 0 && position >= movement.Destination) ||
                      (movement.Speed < 0 && position <= movement.Destination);
    if (hasArrived) position = movement.Destination;
    RestrictUnitMovement(entity);
  }
}

void MovingProcessor::RestrictUnitMovement(int entity) {
  if (!Lookup.IsUnit(entity) || Lookup.Projectile.Has(entity)) return;
  const UnitStats& stats = *Lookup.Stats[entity];
  if (stats.CanLeaveBattlefield || stats.IsBuilder()) return;
  Lookup.Position[entity] = TrimBattleRange(Lookup.Position[entity], Lookup.Team[entity]);
}

float MovingProcessor::TrimBattleRange(float pos, CombatSide side) const {
  auto boundary = float(UnitBoundary);
  // Units stop a little before the opposing summoner, because they only find targets that are in front of them.
  constexpr float ownMargin = 0.01F, opposingMargin = 0.02F;
  bool isPlayer = side == CombatSide::Player;
  float lowest = -boundary + (isPlayer ? ownMargin : opposingMargin);
  float highest = boundary - (isPlayer ? opposingMargin : ownMargin);
  if (pos > highest) return highest;
  return pos < lowest ? lowest : pos;
}

void KnockbackProcessor::Run(const RunContext& context, const EntitySet& selected) {
  const GlobalBattleParams& params = *Lookup.GlobalParams;
  for (int entity : selected) {
    Components::KnockbackInfo& knockback = Lookup.Knockback[entity];
    int duration =
        Truncate(params.KnockbackBaseDuration + params.KnockbackDurationPerDistance * std::abs(knockback.Distance));
    if (knockback.RemainingDistance > 0) {
      float distance = float(context.FrameTime) / float(duration) * knockback.Distance;
      // If `duration` is 0, `distance` is infinite or NaN. The unit then covers the remaining distance in one step.
      if (!(distance < knockback.RemainingDistance)) distance = knockback.RemainingDistance;
      Lookup.Position[entity] += Lookup.Team[entity] == CombatSide::Enemy ? distance : -distance;
      knockback.RemainingDistance -= distance;
      Lookup.Movement->RestrictUnitMovement(entity);
    } else if (context.TotalTime >= knockback.StartTime + duration + params.KnockbackImmunityPeriod) {
      Lookup.Knockback.RemoveComponent(entity);
    }
  }
}

void VisualPositionProcessor::Run(const RunContext&, const EntitySet& selected) {
  float direction = Lookup.Logic->FlippedSides ? -1.0F : 1.0F;
  for (int entity : selected) {
    Lookup.Visual[entity]->Position = Lookup.Position[entity] * direction;
    UpdateDirection(entity);
  }
}

// Units only turn around to attack an opponent behind them. A unit that neither moves nor attacks keeps its direction,
// so that it doesn't turn away between two attacks.
void VisualPositionProcessor::UpdateDirection(int entity) {
  bool& isTurnedBack = Lookup.Visual[entity]->IsTurnedBack;
  bool isPushed =
      Lookup.Stunned.Has(entity) || (Lookup.Knockback.Has(entity) && Lookup.Knockback[entity].RemainingDistance > 0);
  if (isPushed || Lookup.StatusFear.Has(entity)) {
    isTurnedBack = false;
  } else if (Lookup.Attacking.Has(entity)) {
    float distance = Lookup.Position[Lookup.Target[entity]] - Lookup.Position[entity];
    isTurnedBack = distance * Forward(Lookup.Team[entity]) < 0;
  } else if (Lookup.Moving.Has(entity)) {
    isTurnedBack = false;
  }
}

}  // namespace App::Battle::Processors
