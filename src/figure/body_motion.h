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

  void Begin(Engine::Object& body, float weight, Ref<Engine::Object> ground);  // 1 is a grown-up.
  void Hold();                                                                 // It has struck somebody.
  void Hit(float strength, bool fromBehind = false);  // It was struck. 1 is more than anybody can bear.
  void SetSick(bool sick) { isSick = sick; }          // It hangs its head, whatever it does.
  void StepAside(float to);  // From its place on the lane, ahead is plus. It walks there, unless nobody sees it yet.
  float Aside() const { return aside; }
  void Push(float by) { aside += by, isMoving = true; }  // Something carries it off; then it walks back.
  void Fling(bool inAir) { isFlung = inAir; }            // Its limbs fly.
  void Breathe(bool deeply);                             // Though its clip hardly moves.
  void TurnRound();                                      // It looks the other way from where it stands.
  void Arrive(float in = 0);  // It drops onto the field, hidden until then; what has no legs grows out of the ground.
  bool IsArriving() const { return build && coming != Coming::No; }
  void SetStance(Vector2 itsSize, Vector2 itsShift);  // What effects make of it, until they say something else.
  void Stop();
  void Late(float step);  // After the animation.
  void Shown();           // After the picture.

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
  struct Limb {
    Ref<Engine::Object> Part;
    float Gives = 0, Hangs = 0, Flies = 0;  // When struck, when sick, when thrown, in degrees.
    bool IsLate = false;
    float Animated = 0;
  };
  void FindLimbs(Engine::Object& body);
  void HoldUpperBody(float step);
  void Bend(float step);
  void Spring(float step);

  Ref<Engine::Object> build;   // All of the body hangs on it, and no clip moves it.
  Ref<Engine::Object> shadow;  // Stays on the ground.
  Ref<Engine::Object> ground;  // Where one sees it stand.
  std::vector<Joint> upper;    // From the torso up.
  std::vector<Limb> limbs;     // What gives way. Barrels and towers have none: they lean and are squashed.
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
  float given = 0, giving = 0;         // Another one, for the limbs: 1 is a great blow, below 0 it comes from behind.
  float givenLately = 0;
  bool isSick = false, isBent = false;
  float sickness = 0;
  bool isFlung = false;
  float flung = 0;
  bool isMoving = false;
  bool breathes = false;
  float breath = 0;  // In seconds.
  Vector2 size = {1, 1}, shift;
  float aside = 0, goesAside = 0;
};

}  // namespace App::Vis
