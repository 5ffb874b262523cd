#pragma once

#include "engine/core/object.h"

namespace App::Vis {

// Thrown by a blast: up, over itself, onto its back, and up again. Small ones only make it hop. It is the figure that
// flies; its shadow, its bar and the battle stay below.
class Flight {
public:
  void Init(Engine::Object& body, float height);  // How tall it is.
  void Start(float high, bool risesAgain);        // In the world.
  bool IsFlying() const { return peakHeight > 0; }
  bool IsTumbling() const;     // In the air, and more than hopping.
  float AirTime() const;       // Seconds.
  void LateFrame(float step);  // After the animation.
  void Stop();

private:
  void SetPose(float middle, float turn);
  void TurnInTheAir(float lift, float turn);

  Ref<Engine::Object> figure, torso;
  float bodyHeight = 1.5f;
  float peakHeight = 0;
  float seconds = 0;
  bool shouldStandUp = true;
};

}  // namespace App::Vis
