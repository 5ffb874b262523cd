#pragma once

#include "engine/core/object.h"

namespace App::Vis {

// Throws a body into the air, for example after an explosion: it somersaults, lands on its back and stands up again. If
// the height is small, the body only hops. Only the figure moves. Its shadow, its health bar and its position in the
// simulation stay where they are.
class Flight {
public:
  void Init(Engine::Object& body, float newBodyHeight);
  void Start(float flightHeight, bool standsUpAgain);  // The height is in world units.
  bool IsFlying() const { return peakHeight > 0; }
  bool IsTumbling() const;     // True while the body is in the air, unless it only hops.
  float AirTime() const;       // The duration of the flight in seconds, excluding the landing.
  void LateFrame(float step);  // Call this after the animation has been updated.
  void Stop();

private:
  void SetPose(float centerHeight, float angle);
  void RotateAroundTorso(float lift, float angle);

  Ref<Engine::Object> figure, torso;
  float bodyHeight = 1.5f;
  float peakHeight = 0;
  float elapsed = 0;
  bool shouldStandUp = true;
};

}  // namespace App::Vis
