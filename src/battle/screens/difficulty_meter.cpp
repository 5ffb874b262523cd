#include "battle/screens/difficulty_meter.h"

#include <algorithm>
#include <cmath>

#include "engine/core/frame_time.h"
#include "ui/text_ext.h"

namespace App::Ui {

constexpr float FieldWidth = 16.5f;  // The width in degrees of each of the four fields on the dial.

float DifficultyMeterWidget::GetRotation(int playerPower, int enemyPower) {
  if (playerPower == enemyPower) return 0;
  auto lead = [](int stronger, int weaker) {
    constexpr float maxLead = 0.75f;
    return weaker > 0 ? std::min(maxLead, float(stronger) / float(weaker) - 1) : maxLead;
  };
  return 2 * FieldWidth * (playerPower > enemyPower ? lead(playerPower, enemyPower) : -lead(enemyPower, playerPower));
}

void DifficultyMeterWidget::Compare(int playerPower, int enemyPower) {
  float rotation = GetRotation(playerPower, enemyPower);
  const char* text = rotation >= FieldWidth   ? "STR_DIFFICULTY_EASY"
                     : rotation >= -4         ? "STR_DIFFICULTY_FAIR"
                     : rotation > -FieldWidth ? "STR_DIFFICULTY_TOUGH"
                                              : "STR_DIFFICULTY_BRAVE";
  if (Word) Word->SetText(Lib::Ui::Translate(text));
  needleAnimation.Stop();
  if (Owner()->IsActive()) needleAnimation = Engine::Run(this, AnimateRotation(rotation));
}

// Moves the needle like a spring that doesn't overshoot.
Engine::Coroutine DifficultyMeterWidget::AnimateRotation(float targetRotation) {
  constexpr float tolerance = 0.1f;
  float angle = 0, speed = 0, stiffness = 2 / ArrowDelay;
  while (std::abs(targetRotation - angle) > tolerance) {
    float step = Engine::Time.Step, offset = angle - targetRotation, change = (speed + stiffness * offset) * step,
          decay = std::exp(-stiffness * step);
    speed = (speed - stiffness * change) * decay;
    angle = targetRotation + (offset + change) * decay;
    ArrowHandler->SetRotation(angle);
    co_await Engine::NextFrame();
  }
  ArrowHandler->SetRotation(targetRotation);
}

void DifficultyMeterWidget::ResetMeter() {
  needleAnimation.Stop();
  ArrowHandler->SetLocalRotation(0);
  if (Word) Word->SetText("");
}

}  // namespace App::Ui
