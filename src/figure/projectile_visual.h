#pragma once

#include <functional>
#include <string>

#include "figure/visual.h"

namespace App::Vis {

enum class TrajectoryType { Balistic, Straight, Beam };
ENUM_NAMES(TrajectoryType, Balistic, Straight, Beam)

// A projectile, such as an arrow, a bullet or a beam. The simulation defines its position along the lane. On the
// screen, its path begins at the weapon and ends at the target's body.
class ProjectileVisual final : public Visual {
public:
  TrajectoryType Trajectory = TrajectoryType::Balistic;
  // The attachment point on the target that the projectile flies to. Empty means the ground below the target.
  std::string ImpactPoi;
  // If true, the visible path starts at the weapon. If false, it starts at the shooter, and the projectile (unless it
  // is a beam) stays hidden until it has passed the weapon.
  bool ShouldStartAtWeapon = false;
  FIELDS_WITH_BASE(Visual, Trajectory, ImpactPoi, ShouldStartAtWeapon)

  // Call this overload before Init(context).
  using Visual::Init;
  void Init(Vector2 start, Vector2 end, Vector3 attackPos, Vector3 direction, Ref<Visual> owner, Ref<Visual> target);
  Ref<Visual> Shooter, Target;

  // Call this after the battle, when the simulation no longer moves the projectile. The projectile then continues at
  // the same speed and calls `arrived` when it reaches its target. Projectiles without a measured speed, such as beams,
  // arrive immediately.
  void SwitchToManualMode(std::function<void(ProjectileVisual&)> arrived);

  // Returns the height of the arc. The more steeply the projectile is shot upwards, the higher the arc.
  static float ComputeHeightParamForBallisticTrajectory(Vector3 direction);

  // Only stores the side. Init and AlignToPath turn the body.
  void SetTeam(Battle::CombatSide side) override { Side = VisualSide = side; }
  void Destroy() override;
  void Reset() override;
  void Created() override;
  void LateFrame() override;

private:
  Vector2 PathPoint() const override { return PathPointAt(Position); }
  Vector2 PathPointAt(float position) const;
  float Direction() const { return end.x - endOffset < start.x ? -1.f : 1.f; }  // 1 if the target is on the right.
  void MoveManually();
  void AlignToPath();
  void SetVisible(bool visible);

  Vector2 start, end;
  // Offsets of the visible path's start and end from those in the simulation.
  float startOffset = 0, endOffset = 0;
  float attackX = 0;    // The position of the weapon.
  float arcHeight = 0;  // Height of the arc above the straight line.
  float speed = 0;      // Along the lane. Measured while the simulation moves the projectile.
  float lastPosition = 0, timeSinceMove = 0;
  std::function<void(ProjectileVisual&)> onArrived;
};

}  // namespace App::Vis
