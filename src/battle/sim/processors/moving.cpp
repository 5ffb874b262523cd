#include "battle/sim/processors/moving.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/stats.h"

namespace App::Battle::Processors {

namespace {
constexpr float Stray = 50;  // Beyond it nothing comes back, however long the lane is.
}

MovingProcessor::MovingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Moving}) {}

void MovingProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    float& position = Lookup.Position[entity];
    if (std::abs(position) > Stray) {
      if (Lookup.Stats.Has(entity) && Lookup.Health.Has(entity)) OnUnitOutOfBounds(entity);
      Lookup.Manager.DeleteEntity(entity);
      continue;
    }
    const Components::Movement& movement = Lookup.Moving[entity];
    int time = Scale(Lookup.Time[entity].Movement, context.FrameTime);
    position += movement.Speed * static_cast<float>(time);
    bool arrived = (movement.Speed > 0 && position >= movement.Destination) ||
                   (movement.Speed < 0 && position <= movement.Destination);
    if (arrived) position = movement.Destination;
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
  auto boundary = static_cast<float>(UnitBoundary);
  // Each side stops a little before the other's summoner, so that it still stands in front.
  bool isPlayer = side == CombatSide::Player;
  float lowest = -boundary + (isPlayer ? 0.01F : 0.02F);
  float highest = boundary - (isPlayer ? 0.02F : 0.01F);
  if (pos > highest) return highest;
  return pos < lowest ? lowest : pos;
}

}  // namespace App::Battle::Processors
