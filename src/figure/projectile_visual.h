#pragma once

#include <functional>
#include <string>

#include "figure/visual.h"

namespace App::Vis {

enum class TrajectoryType { Balistic, Straight, Beam };
ENUM_NAMES(TrajectoryType, Balistic, Straight, Beam)

// A shot on its way: an arrow in its arc, a bullet, a beam. The simulation says how far along the lane it has come; it
// leaves the shooter's hand and ends on the target's body all the same.
class ProjectileVisual final : public Visual {
public:
  TrajectoryType Trajectory = TrajectoryType::Balistic;
  std::string ImpactPoi;           // The target's point that it flies to; empty is the ground below.
  bool PerfectShootPoint = false;  // Begins at the weapon. Others only show once they have passed it.
  FIELDS_AFTER(Visual, Trajectory, ImpactPoi, PerfectShootPoint)

  // By the factory, before Init(context).
  using Visual::Init;
  void Init(Vector2 start, Vector2 end, Vector3 attackPos, Vector3 direction, Ref<Visual> owner, Ref<Visual> target);
  Ref<Visual> Owner, Target;

  // The battle is over: it flies on by itself and says when it is there.
  void SwitchToManualMode(std::function<void(ProjectileVisual&)> arrived);
};

}  // namespace App::Vis
