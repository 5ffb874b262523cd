#pragma once

#include "engine/core/coroutine.h"
#include "engine/core/object.h"

namespace App::Ui {

// Shows how difficult the next battle will be. If the needle points to the left, the player is stronger.
class DifficultyMeterWidget final : public Engine::Component {
public:
  RequiredRef<Engine::Object> ArrowHandler;
  float ArrowDelay = 0.2f;  // Seconds until the needle has moved a little more than halfway.
  FIELDS(ArrowHandler, ArrowDelay)

  // Returns the rotation in degrees, up to 24.75 on each side. Positive means that the player is stronger.
  static float GetRotation(int playerPower, int enemyPower);

  void Compare(int playerPower, int enemyPower);
  void ResetMeter();
  // Despite its name, true shows the meter.
  void SetHideMeterActive(bool active) { Owner()->SetActive(active); }

private:
  Engine::Coroutine AnimateRotation(float targetRotation);
  Engine::CoroutineHandle needleAnimation;
};

}  // namespace App::Ui
