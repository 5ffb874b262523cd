#pragma once

namespace App::Battle {
struct UnitStats;
}

// Formulas with which the power of a card determines how often a scripted enemy plays it.
namespace App::Battle::AISM::PressureAIFormulas {

// Returns the milliseconds between two uses of a card. `unitCooldown` is in seconds.
float CalculateFrequency(float unitPowerLevel, float unitCooldown, float unitRatio, float pressure);
// Returns what a unit is worth in a fight, for each millisecond of its card's cooldown.
float CalculatePowerLevel(const UnitStats& stats);

}  // namespace App::Battle::AISM::PressureAIFormulas
