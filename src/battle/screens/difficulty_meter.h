#pragma once

#include "engine/canvas/label.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"

namespace App::Ui {

// The needle that shows before a fight how hard it will be: to the left the player is the stronger one.
class DifficultyMeterWidget final : public Engine::Component {
public:
  RequiredRef<Engine::Object> ArrowHandler;
  Ref<Engine::Label> Word;
  float ArrowDelay = 0.2f;  // Seconds that it lags behind.
  FIELDS(ArrowHandler, Word, ArrowDelay)

  static float GetRotation(int playerPower, int enemyPower);  // Degrees, up to 24.75 either way; more is easier.

  void Compare(int playerPower, int enemyPower);
  void ResetMeter();
  void SetHideMeterActive(bool active) {
    Owner()->SetActive(active);
  }  // Its name says the opposite: true shows the meter.

private:
  Engine::Coroutine AnimateRotation(float targetRotation);
  Engine::CoroutineHandle turning;
};

}  // namespace App::Ui
