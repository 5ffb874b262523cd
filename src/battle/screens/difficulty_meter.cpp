#include "battle/screens/difficulty_meter.h"

#include <algorithm>
#include <cmath>

#include "engine/core/frame_time.h"

namespace App::Ui {

float DifficultyMeterWidget::GetRotation(int playerPower, int enemyPower) {
  if (playerPower == enemyPower) return 0;
  constexpr float maxLead = 0.75f;
  auto [weaker, stronger] = std::minmax({playerPower, enemyPower});
  float lead = weaker > 0 ? std::min(maxLead, float(stronger) / float(weaker) - 1) : maxLead;
  constexpr float fieldWidth = 16.5f;  // The width of each of the dial's four fields, in degrees.
  constexpr float fieldsPerLead = 2;   // Without maxLead, twice the power would move the needle by two fields.
  float rotation = fieldsPerLead * fieldWidth * lead;
  return playerPower > enemyPower ? rotation : -rotation;
}

void DifficultyMeterWidget::Compare(int playerPower, int enemyPower) {
  float rotation = GetRotation(playerPower, enemyPower);
  needleAnimation.Stop();
  if (Owner()->IsActive()) needleAnimation = Engine::Run(this, AnimateRotation(rotation));
}

// Moves the needle like a critically damped spring: as fast as possible without overshooting.
Engine::Coroutine DifficultyMeterWidget::AnimateRotation(float targetRotation) {
  constexpr float tolerance = 0.1f;
  float stiffness = 2 / ArrowDelay;
  float angle = 0, speed = 0;
  while (std::abs(targetRotation - angle) > tolerance) {
    float frameTime = Engine::Time.Step;
    float distance = angle - targetRotation;
    float change = (speed + stiffness * distance) * frameTime;
    float decay = std::exp(-stiffness * frameTime);
    speed = (speed - stiffness * change) * decay;
    angle = targetRotation + (distance + change) * decay;
    ArrowHandler->SetRotation(angle);
    co_await Engine::NextFrame();
  }
  ArrowHandler->SetRotation(targetRotation);
}

void DifficultyMeterWidget::ResetMeter() {
  needleAnimation.Stop();
  ArrowHandler->SetLocalRotation(0);
}

}  // namespace App::Ui
