#pragma once

#include <vector>

#include "engine/core/object.h"

namespace App::Vis {

// What blows and landings do to a body, on top of its animation. At the moment of contact its upper half stands still,
// the legs go on; then the body gives way and springs back. Heavy ones hardly budge.
class BodyMotion {
public:
  void Begin(Engine::Object& body, float weight);  // 1 is a grown-up.
  void Hold();                                     // It has struck somebody.
  void Hit(float strength);                        // It was struck. 1 is more than anybody can bear.
  void Arrive(float in = 0);  // It drops onto the field, hidden until then; what has no legs grows out of the ground.
  void SetStance(Vector2 itsSize, Vector2 itsShift);  // What effects make of it, until they say something else.
  void Stop();
  void Late(float step);  // After the animation.
  void Shown();                             // After the picture.

private:
  enum class Coming { No, Falls, Grows };
  struct Pose {
    Vector3 Position, Scale = {1, 1, 1};
    float Rotation = 0;
  };
  struct Joint {
    Ref<Engine::Object> Part;
    Pose Animated, Held;
  };
  void HoldUpperBody(float step);
  void Spring(float step);

  Ref<Engine::Object> build;   // All of the body hangs on it, and no clip moves it.
  Ref<Engine::Object> shadow;  // Stays on the ground.
  std::vector<Joint> upper;    // From the torso up.
  Vector3 buildPlace, buildSize, shadowPlace;
  float weight = 1;
  bool hasLegs = true;

  float sinceContact = 1;  // In seconds.
  bool isNewContact = false;
  bool isHeld = false;  // In this picture.
  Coming coming = Coming::No;
  float sinceComing = 0;
  float flatness = 0, flattening = 0;  // A spring.
  float lean = 0;                      // Backwards, in degrees.
  bool isMoving = false;
  Vector2 size = {1, 1}, shift;
  float aside = 0;  // In a fight many stand on one spot. So one sees how many.
};

}  // namespace App::Vis
