#pragma once

#include <vector>

#include "engine/core/object.h"

namespace App::Vis {

// What blows, landings and neighbours do to a body, on top of its animation. Who strikes stands still at the moment of
// contact, but for the legs. Who is struck gives way from the hips up, slides back and springs back past its place
// once; heavy ones hardly budge. And everybody steps aside so far that they can be told apart.
class BodyMotion {
public:
  static constexpr float WalkingSpeed = 2.6f;  // Of those who step aside, in units a second.

  void Init(Engine::Object& body, float weight, Ref<Engine::Object> ground);  // 1 is a grown-up.
  void StartHitStop();                                                        // It has struck somebody.
  void Hit(float strength, bool fromBehind = false);  // It was struck. 1 is more than anybody can bear.
  void SetSick(bool sick) { isSick = sick; }          // It hangs its head, whatever it does.
  void SetTargetOffset(
      float to);  // From its place on the lane, ahead is plus. It walks there, unless nobody sees it yet.
  float LaneOffset() const { return laneOffset; }
  void Push(float by) { laneOffset += by, isMoving = true; }  // Something carries it off; then it walks back.
  void SetFlung(bool inAir) { isFlung = inAir; }              // Its limbs fly.
  void Breathe(bool deeply);                                  // Though its clip hardly moves.
  void TurnAround();                                          // It looks the other way from where it stands.
  void StartEntrance(
      float in = 0);  // It drops onto the field, hidden until then; what has no legs grows out of the ground.
  bool IsArriving() const { return bodyRoot && arrival != Arrival::None; }
  void SetBodyTransform(Vector2 itsSize, Vector2 itsShift);  // What effects make of it, until they say something else.
  void Stop();
  void LateFrame(float step);  // After the animation.
  void RestorePose();          // After the picture.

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
    float RecoilAngle = 0, SickAngle = 0, FlungAngle = 0;  // When struck, when sick, when thrown, in degrees.
    bool IsDelayed = false;
    float Animated = 0;
  };
  void FindLimbs(Engine::Object& body);
  void HoldUpperBody(float step);
  void Bend(float step);
  void UpdateSprings(float step);

  Ref<Engine::Object> bodyRoot;    // All of the body hangs on it, and no clip moves it.
  Ref<Engine::Object> shadow;      // Stays on the ground.
  Ref<Engine::Object> ground;      // Where one sees it stand.
  std::vector<Joint> upperJoints;  // From the torso up.
  std::vector<Limb> limbs;         // What gives way. Barrels and towers have none: they lean and are squashed.
  Vector3 rootPosition, rootScale, shadowPosition;
  float weight = 1;
  bool hasLegs = true;

  float sinceContact = 1;  // In seconds.
  bool isNewContact = false;
  bool isHeld = false;  // In this picture.
  Arrival arrival = Arrival::None;
  float sinceArrival = 0;
  float squash = 0, squashVelocity = 0;  // A spring.
  float lean = 0;                        // Backwards, in degrees.
  float recoil = 0, recoilVelocity = 0;  // Another one, for the limbs: 1 is a great blow, below 0 it comes from behind.
  float delayedRecoil = 0;
  bool isSick = false, isBent = false;
  float sickness = 0;
  bool isFlung = false;
  float flungAmount = 0;
  bool isMoving = false;
  bool isBreathing = false;
  float breathTime = 0;  // In seconds.
  Vector2 size = {1, 1}, shift;
  float laneOffset = 0, targetOffset = 0;
};

}  // namespace App::Vis
