#include "figure/projectile_visual.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/world.h"
#include "engine/draw/trail.h"
#include "figure/beam.h"
#include "figure/defs.h"

namespace App::Vis {

using namespace Engine;

constexpr float pi = std::numbers::pi_v<float>;

void ProjectileVisual::Created() {
  Type = VisType::Projectile;
  Visual::Created();
  Ref<Object> tail = Poi("Trail"), tailEnd = Poi("TrailEnd");
  if (tail && tailEnd) {
    Ref<TrailRenderer> trail =
        Instantiate(World::Current().Templates.Load("Prefabs/Battle/Other/ProjectileTrail"), tail)
            ->Get<TrailRenderer>();
    trail->EndWidth = (tailEnd->Position() - tail->Position()).Length();
    trail->StartWidth = 2 * trail->EndWidth;
  }
  if (Trajectory != TrajectoryType::Beam) SetVisible(false);  // Appears when it leaves the weapon.
}

float ProjectileVisual::ComputeHeightParamForBallisticTrajectory(Vector3 direction) {
  float angle = std::atan2(direction.y, std::abs(direction.x)) * 180 / pi;
  // The height is 0 if the shot is aimed downwards at an angle of 45 degrees or more. For a horizontal shot, it is the
  // length of `direction`.
  return angle < -45 ? 0 : (angle + 45) / 90 * 2 * direction.Length();
}

void ProjectileVisual::Init(Vector2 newStart, Vector2 newEnd, Vector3 attackPos, Vector3 direction, Ref<Visual> owner,
                            Ref<Visual> target) {
  Shooter = owner;
  Target = target;
  start = newStart;
  end = newEnd;
  // Bodies aren't always drawn at their exact position in the simulation. Store the offsets, so that the visible path
  // leads from one body to the other.
  startOffset = owner ? owner->LaneOffset() : 0;
  endOffset = target ? newEnd.x - target->Position : 0;
  attackX = attackPos.x;
  arcHeight = Trajectory == TrajectoryType::Balistic ? ComputeHeightParamForBallisticTrajectory(direction) : 0;
  if (Trajectory != TrajectoryType::Balistic) end.y = start.y;
  if (Trajectory == TrajectoryType::Straight && target) {
    Rect box = target->Box();
    // Straight projectiles fly level if they can hit the middle half of the body that way.
    end.y = std::clamp(start.y, box.Center().y - box.height / 4, box.Center().y + box.height / 4);
  }
  height = newStart.y;
  Position = lastPosition = newStart.x;
  speed = timeSinceMove = 0;
  MoveTo(PathPoint());
  SetVisible(ShouldStartAtWeapon || Trajectory == TrajectoryType::Beam);
  if (Trajectory != TrajectoryType::Beam) return AlignToPath();
  Vector3 scale = Owner()->LocalScale();
  Owner()->SetLocalScale({Direction() * std::abs(scale.x), scale.y, scale.z});
  for (const Ref<Beam>& beam : Owner()->FindAllInChildren<Beam>(Include::Inactive)) {
    beam->Init(owner ? owner->Poi(Defs::Poi::Attack) : nullptr, target, newEnd.x);
  }
}

// Converts a position in the simulation to a point on the visible path. The path of a ballistic projectile is a
// straight line plus half a sine wave. Beyond the target, the height no longer changes. Straight projectiles fly level,
// unless they would miss the target's body because it stands closer to the viewer or further away.
Vector2 ProjectileVisual::PathPointAt(float position) const {
  float targetPosition = end.x - endOffset, distance = targetPosition - start.x;
  float clampedPosition = std::clamp(position, std::min(start.x, targetPosition), std::max(start.x, targetPosition));
  float progress = distance != 0 ? (clampedPosition - start.x) / distance : 0;
  // The distance from the position in the simulation to the visible one.
  float offset =
      ShouldStartAtWeapon ? Lerp(attackX, end.x, progress) - clampedPosition : Lerp(startOffset, endOffset, progress);
  return {position + offset, Lerp(start.y, end.y, progress) + arcHeight * std::sin(progress * pi)};
}

void ProjectileVisual::SetVisible(bool visible) {
  for (Object* child : Owner()->RawChildren()) child->SetActive(visible);
}

// Turns the projectile to face the direction of flight. If it is flying to the left, mirrors it instead of rotating it
// by 180 degrees, which would turn it upside down.
void ProjectileVisual::AlignToPath() {
  float lookAhead = 0.05f * Direction();
  Vector2 direction = PathPointAt(Position + lookAhead) - PathPointAt(Position);
  if (direction == Vector2()) return;
  float mirror = direction.x < 0 ? -1.f : 1.f;
  Object& body = *Owner();
  Vector3 scale = body.LocalScale();
  body.SetLocalScale({mirror * std::abs(scale.x), scale.y, scale.z});
  body.SetRotation(mirror * std::atan2(direction.y, std::abs(direction.x)) * 180 / pi);
}

void ProjectileVisual::LateFrame() {
  if (onArrived) {
    MoveManually();
    if (!onArrived) return;  // The projectile has arrived, and may already be back in its pool.
  }
  UpdatePosition();
  if (Trajectory == TrajectoryType::Beam) return;
  bool hasPassedWeapon = (PathPoint().x - attackX) * Direction() > 0;
  if (!ShouldStartAtWeapon) SetVisible(hasPassedWeapon);
  AlignToPath();

  // Measure the speed for MoveManually. The simulation doesn't move the projectile every frame.
  timeSinceMove += Step();
  if (Position == lastPosition || timeSinceMove == 0 || onArrived) return;
  speed = (Position - lastPosition) / timeSinceMove;
  timeSinceMove = 0;
  lastPosition = Position;
}

void ProjectileVisual::SwitchToManualMode(std::function<void(ProjectileVisual&)> arrived) {
  onArrived = std::move(arrived);
}

void ProjectileVisual::MoveManually() {
  Position += Step() * speed;
  float targetPosition = end.x - endOffset;
  bool hasArrived = speed > 0 ? Position >= targetPosition : Position <= targetPosition;
  if (!hasArrived && speed != 0) return;  // Without a speed, the projectile would never arrive.
  auto callback = std::exchange(onArrived, nullptr);
  callback(*this);
}

void ProjectileVisual::Destroy() {
  if (FreeInPool() || Owner()->IsDying()) return;
  if (Context && Context->Sounds) Context->Sounds->OnImpact(*this);
  Visual::Destroy();
}

void ProjectileVisual::Reset() {
  onArrived = nullptr;
  Shooter = Target = nullptr;
  Visual::Reset();
}

}  // namespace App::Vis
