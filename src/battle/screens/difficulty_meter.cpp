#include "battle/screens/difficulty_meter.h"

#include <algorithm>
#include <cmath>

#include "engine/core/frame_time.h"
#include "ui/text_ext.h"

namespace App::Ui {

constexpr float Field = 16.5f;  // The width in degrees of each of the four fields on the dial.

float DifficultyMeterWidget::GetRotation(int playerPower, int enemyPower) {
  if (playerPower == enemyPower) return 0;
  auto lead = [](int stronger, int weaker) {
    constexpr float most = 0.75f;
    return weaker > 0 ? std::min(most, float(stronger) / float(weaker) - 1) : most;
  };
  return 2 * Field * (playerPower > enemyPower ? lead(playerPower, enemyPower) : -lead(enemyPower, playerPower));
}

void DifficultyMeterWidget::Compare(int playerPower, int enemyPower) {
  float rotation = GetRotation(playerPower, enemyPower);
  const char* word = rotation >= Field   ? "STR_DIFFICULTY_EASY"
                     : rotation >= -4    ? "STR_DIFFICULTY_FAIR"
                     : rotation > -Field ? "STR_DIFFICULTY_TOUGH"
                                         : "STR_DIFFICULTY_BRAVE";
  if (Word) Word->SetText(Lib::Ui::Translate(word));
  turning.Stop();
  if (Owner()->IsActive()) turning = Engine::Run(this, AnimateRotation(rotation));
}

// Moves the needle like a spring that doesn't overshoot.
Engine::Coroutine DifficultyMeterWidget::AnimateRotation(float targetRotation) {
  constexpr float close = 0.1f;
  float angle = 0, speed = 0, pull = 2 / ArrowDelay;
  while (std::abs(targetRotation - angle) > close) {
    float step = Engine::Time.Step, left = angle - targetRotation, moved = (speed + pull * left) * step,
          rest = std::exp(-pull * step);
    speed = (speed - pull * moved) * rest;
    angle = targetRotation + (left + moved) * rest;
    ArrowHandler->SetRotation(angle);
    co_await Engine::NextFrame();
  }
  ArrowHandler->SetRotation(targetRotation);
}

void DifficultyMeterWidget::ResetMeter() {
  turning.Stop();
  ArrowHandler->SetLocalRotation(0);
  if (Word) Word->SetText("");
}

}  // namespace App::Ui
