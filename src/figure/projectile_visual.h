#pragma once

#include <functional>
#include <string>

#include "figure/visual.h"

namespace App::Vis {

enum class TrajectoryType { Balistic, Straight, Beam };
ENUM_NAMES(TrajectoryType, Balistic, Straight, Beam)

// A shot on its way: an arrow in its arc, a bullet, a beam. The simulation says how far along the lane it has come; it
// leaves the weapon and ends on the target's body all the same.
class ProjectileVisual final : public Visual {
public:
  TrajectoryType Trajectory = TrajectoryType::Balistic;
  std::string ImpactPoi;  // The target's point to which it flies; empty is the ground on which that one stands.
  bool ShouldStartAtWeapon = false;  // Begins at the weapon. Others come into sight when they pass it.
  FIELDS_WITH_BASE(Visual, Trajectory, ImpactPoi, ShouldStartAtWeapon)

  // By the factory, before Init(context).
  using Visual::Init;
  void Init(Vector2 start, Vector2 end, Vector3 attackPos, Vector3 direction, Ref<Visual> owner, Ref<Visual> target);
  Ref<Visual> Shooter, Target;

  // The battle is over: it flies on by itself and says when it is there.
  void SwitchToManualMode(std::function<void(ProjectileVisual&)> arrived);

  // The steeper the shot, the higher its arc.
  static float ComputeHeightParamForBallisticTrajectory(Vector3 direction);

  void SetTeam(Battle::CombatSide side) override { Side = VisualSide = side; }  // It looks where it flies.
  void Destroy() override;
  void Reset() override;
  void Created() override;
  void LateFrame() override;

private:
  Vector2 PathPoint() const override { return PathPointAt(Position); }
  Vector2 PathPointAt(float position) const;
  void MoveManually();
  void AlignToPath();
  void SetVisible(bool visible);

  Vector2 start, end;
  float startOffset = 0, endOffset = 0;  // How far from their places in the battle it begins and lands.
  float attackX = 0;                     // Where the weapon is.
  float arcHeight = 0;                   // How high it rises above the straight line.
  float speed = 0;                       // Along the lane, measured while the simulation moves it.
  float lastPosition = 0, sinceMove = 0;
  std::function<void(ProjectileVisual&)> onArrived;
};

}  // namespace App::Vis
