/*
 * Rates a unit from its damage, health, reach and splash, and separately converts a power level
 * into a spawn interval.
 */
#include "battle/sim/ai/pressure_ai_formulas.h"

#include "battle/sim/stats.h"

namespace App::Battle::AISM {

float PressureAIFormulas::CalculateFrequency(float unitPowerLevel, float unitCooldown, float unitRatio,
                                             float pressure) {
  // With power 2, pressure 2, ratio 1 and cooldown 3, this gives 3000.
  return unitPowerLevel / pressure / unitRatio * 1000 * unitCooldown;
}

float PressureAIFormulas::CalculatePowerLevel(const UnitStats& stats) {
  float attackDuration = float(stats.AttackTiming + stats.AttackCooldown) / 1000;  // Seconds between hits.
  float damagePerSecond = attackDuration > 0 ? float(stats.Attack) / attackDuration : 0;
  float power = damagePerSecond + float(stats.Health / 20);  // Rounds down.
  if (stats.Ranged) power *= stats.Range * 0.25F + 3;
  // A splash range of 1 multiplies ranged power by 4, but melee power by 2.
  if (stats.Splash) power *= (stats.SplashRange * 0.5F + 3.5F) * (stats.Ranged ? 1 : 0.5F);
  return stats.SummonCooldown > 0 ? power / float(stats.SummonCooldown) : 0;
}

}  // namespace App::Battle::AISM
