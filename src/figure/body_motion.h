#pragma once

#include <vector>

#include "engine/core/object.h"

namespace App::Vis {

// Makes a body react to hits, landings and neighbours, on top of its animation. When a body first deals or takes a hit,
// its upper body freezes for a moment (hit stop). A unit that is hit bends backwards from the hips, slides back, and
// overshoots its original position once as it returns; heavy units move less. Bodies also step aside so that they don't
// overlap.
class BodyMotion {
public:
  static constexpr float WalkingSpeed = 2.6f;  // When stepping aside, in world units per second.

  // `weight` comes from Visual::Weight. `ground` is moved along with the body when it steps aside.
  void Init(Engine::Object& body, float weight, Ref<Engine::Object> ground);
  void StartHitStop();  // Freezes the upper body for a moment, to emphasise the first hit.
  // Makes the body react to a hit. `strength` is the fraction of its full health that it has lost.
  void ReactToHit(float strength, bool fromBehind = false);
  void SetSick(bool sick) { isSick = sick; }  // Makes the head droop, in all animations.
  // Makes the body walk to an offset from its position on the lane. Positive is forwards. A body that isn't visible yet
  // moves there immediately.
  void SetTargetOffset(float offset);
  float LaneOffset() const { return laneOffset; }
  // Moves the body away from its target offset, for example during an explosion. It walks back afterwards.
  void Push(float distance) { laneOffset += distance, isMoving = true; }
  void SetFlung(bool inAir) { isFlung = inAir; }  // Spreads the limbs while the body is thrown through the air.
  // Exaggerates the breathing in slow motion, when the animation hardly moves.
  void SetBreathing(bool shouldBreathe);
  void TurnAround();  // Call this when the object is mirrored, to keep the body in place.
  // Drops the body onto the battlefield after `delay` seconds. Bodies without legs or wings grow out of the ground
  // instead. The body is hidden during the delay.
  void StartEntrance(float delay = 0);
  bool IsArriving() const { return bodyRoot && arrival != Arrival::None; }
  bool IsHidden() const { return IsArriving() && entranceTime <= 0; }
  // Changes the body's size and position for an effect, until the next call.
  void SetBodyTransform(Vector2 newScale, Vector2 newShift);
  void Reset();
  void LateFrame(float step);  // Call this after the animation has been updated.
  void RestorePose();          // Call this after rendering.

private:
  enum class Arrival { None, Drop, Grow };
  struct Pose {
    Vector3 Position, Scale = {1, 1, 1};
    float Rotation = 0;
  };
  struct Joint {
    Ref<Engine::Object> Part;
    Pose Animated, Held;
  };
  struct Limb {
    Ref<Engine::Object> Part;
    // The rotation in degrees when the body is hit, sick or thrown.
    float RecoilAngle = 0, SickAngle = 0, FlungAngle = 0;
    bool IsDelayed = false;
    float AnimatedRotation = 0;  // In degrees, as set by the animation.
  };
  struct EntrancePose {
    float Lift = 0;    // Height above the ground.
    float Growth = 1;  // The visible fraction of the body's height.
  };
  void FindLimbs(Engine::Object& body);
  void HoldUpperBody(float step);
  void BendLimbs(float step);
  EntrancePose UpdateEntrance(float step);
  void UpdateRoot(float step);  // Moves, scales and rotates the whole body.
  void SimulateSprings(float step);

  Ref<Engine::Object> bodyRoot;    // Contains the whole body. Not moved by any animation clip.
  Ref<Engine::Object> shadow;      // Stays on the ground when the body is lifted.
  Ref<Engine::Object> ground;      // The point on the lane where the body appears to stand.
  std::vector<Joint> upperJoints;  // The torso and everything attached to it.
  // The parts that bend. Empty for bodies such as barrels and towers, which lean and are squashed instead.
  std::vector<Limb> limbs;
  Vector3 rootPosition, rootScale, shadowPosition;
  float weight = 1;
  bool hasLegs = true;

  float hitStopTime = 1;  // Seconds since the last hit stop began. Stops counting when the hit stop is over.
  bool isNewHitStop = false;
  bool hasHadHitStop = false;  // Since the last call to Reset.
  bool isPoseHeld = false;     // True if RestorePose has to restore `upperJoints`.
  Arrival arrival = Arrival::None;
  float entranceTime = 0;                // Seconds since the entrance began. Negative during its delay.
  float squash = 0, squashVelocity = 0;  // A damped spring.
  float lean = 0;                        // Backwards, in degrees.
  // Another damped spring, for the limbs. 1 is a very strong hit. Negative if the hit comes from behind.
  float recoil = 0, recoilVelocity = 0;
  float delayedRecoil = 0;
  bool isSick = false, isBent = false;
  float sickness = 0;
  bool isFlung = false;
  float flungAmount = 0;
  bool isMoving = false;
  bool isBreathing = false;
  float breathTime = 0;  // In seconds.
  Vector2 effectScale = {1, 1}, effectShift;
  float laneOffset = 0, targetOffset = 0;
};

}  // namespace App::Vis
