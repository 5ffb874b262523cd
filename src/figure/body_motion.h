#pragma once

#include <vector>

#include "engine/core/object.h"

namespace App::Vis {

// Two write the same value in every frame: the animation, and somebody who puts something on top. This tells what it
// would be without the second one, so that its part doesn't grow from frame to frame.
template <class Value>
class Beneath {
public:
  const Value& Of(const Value& now) {
    if (!(now == written)) value = now;
    return value;
  }
  const Value& Write(const Value& changed) { return written = changed; }

private:
  Value value = {}, written = {};
};

// What blows and landings do to a body, on top of its animation. At the moment of contact its upper half stands still,
// the legs go on; then the body gives way and springs back. Heavy ones hardly budge.
class BodyMotion {
public:
  void Begin(Engine::Object& body, float weight);  // 1 is a grown-up.
  void Hold();               // It has struck somebody.
  void Hit(float strength);  // It was struck. 1 is more than anybody can bear.
  void Arrive();             // It drops onto the field; what has no legs grows out of the ground.
  void SetStance(Vector2 itsSize, Vector2 itsShift);  // What effects make of it, until they say something else.
  void Stop();
  void Late(float step);     // After the animation.

private:
  enum class Coming { No, Falls, Grows };
  struct Joint {
    Ref<Engine::Object> Part;
    Beneath<Vector3> Position, Scale;
    Beneath<float> Rotation;
    Vector3 HeldPosition, HeldScale;
    float HeldRotation = 0;
  };
  void HoldUpperBody(float step);
  void Spring(float step);

  Ref<Engine::Object> build;    // All of the body hangs on it, and no clip moves it.
  Ref<Engine::Object> shadow;   // Stays on the ground.
  std::vector<Joint> upper;     // From the torso up.
  Vector3 buildPlace, buildSize, shadowPlace;
  float weight = 1;
  bool hasLegs = true;

  float sinceContact = 1;       // In seconds.
  bool isNewContact = false;
  Coming coming = Coming::No;
  float sinceComing = 0;
  float flatness = 0, flattening = 0;  // A spring.
  float lean = 0;                      // Backwards, in degrees.
  bool isMoving = false;
  Vector2 size = {1, 1}, shift;
};

}  // namespace App::Vis
