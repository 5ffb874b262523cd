/*
 * Checks projectiles for hits and arrival after they have moved. Penetrating ones hit along the
 * way, others when they land. On arrival, a projectile turns back, is deleted, or flies on to a
 * new target.
 */
#include "battle/sim/processors/projectiles.h"

#include <cmath>

#include "battle/sim/hits.h"
#include "battle/sim/stats.h"

namespace App::Battle::Processors {

namespace {
bool IsSamePosition(float a, float b) { return std::abs(a - b) < 0.0001F; }
}  // namespace

void ProjectileProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int projectile : selected) {
    float position = Lookup.Position[projectile];
    if (Lookup.Projectile[projectile].Penetrating) {
      // Each sweep starts where the last one ended, so no stretch of the path is skipped,
      // including the one covered on arrival.
      float previous = std::exchange(Lookup.Projectile[projectile].Previous, position);
      Lookup.HitCalculator->HitInArea(context, projectile, previous, position);
    }
    if (!IsSamePosition(position, Lookup.Projectile[projectile].TargetPos)) continue;
    if (Lookup.Stats[projectile]->ProjectileLooping) ReturnToSource(projectile);
    else Land(context, projectile);
  }
}

void ProjectileProcessor::ReturnToSource(int projectile) {
  Components::Projectile& flight = Lookup.Projectile[projectile];
  // With source 2 and target 8, arriving at 8 sets the target to 2; arriving at 2 then finds both
  // equal.
  bool hasReturned = IsSamePosition(flight.SourcePos, flight.TargetPos);
  if (hasReturned) return Lookup.Manager.DeleteEntity(projectile);
  flight.TargetPos = flight.SourcePos;
  Lookup.Moving[projectile] = {-Lookup.Moving[projectile].Speed, flight.SourcePos};
}

void ProjectileProcessor::Land(const RunContext& context, int projectile) {
  // Remembered before the hit, to detect a change afterwards.
  int target = Lookup.Target[projectile];
  if (!Lookup.Projectile[projectile].Penetrating) {
    Lookup.HitCalculator->Hit(context, projectile, target, Lookup.Position[projectile]);
  }
  int newTarget = Lookup.Target[projectile];  // A perk may have chosen another target.
  if (newTarget == target) Lookup.Manager.DeleteEntity(projectile);
  else Lookup.Moving[projectile].Destination = Lookup.Position[newTarget];
}

}  // namespace App::Battle::Processors
