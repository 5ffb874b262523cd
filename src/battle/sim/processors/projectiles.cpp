#include "battle/sim/processors/projectiles.h"

#include <cmath>

#include "battle/sim/hits.h"
#include "battle/sim/stats.h"

namespace App::Battle::Processors {

namespace {
bool IsSamePosition(float a, float b) { return std::abs(a - b) < 0.0001F; }
}  // namespace

void ProjectileProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int shot : selected) {
    float position = Lookup.Position[shot];
    if (Lookup.Projectile[shot].Penetrating) {
      float left = std::exchange(Lookup.Projectile[shot].Previous, position);
      Lookup.HitCalculator->HitInArea(context, shot, left, position);
    }
    if (!IsSamePosition(position, Lookup.Projectile[shot].TargetPos)) continue;
    if (Lookup.Stats[shot]->ProjectileLooping) ReturnToSource(shot);
    else Land(context, shot);
  }
}

void ProjectileProcessor::ReturnToSource(int shot) {
  Components::Projectile& flight = Lookup.Projectile[shot];
  if (IsSamePosition(flight.SourcePos, flight.TargetPos)) return Lookup.Manager.DeleteEntity(shot);
  flight.TargetPos = flight.SourcePos;
  Lookup.Moving[shot] = {-Lookup.Moving[shot].Speed, flight.SourcePos};
}

void ProjectileProcessor::Land(const RunContext& context, int shot) {
  int target = Lookup.Target[shot];
  if (!Lookup.Projectile[shot].Penetrating) {
    Lookup.HitCalculator->Hit(context, shot, target, Lookup.Position[shot]);
  }
  int next = Lookup.Target[shot];  // A perk may have chosen another target.
  if (next == target) Lookup.Manager.DeleteEntity(shot);
  else Lookup.Moving[shot].Destination = Lookup.Position[next];
}

}  // namespace App::Battle::Processors
