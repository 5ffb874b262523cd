#pragma once

namespace App::Battle {
struct UnitStats;
}

// Formulas for how often a scripted enemy plays a card, depending on the card's power. Currently only used in tests.
namespace App::Battle::AISM::PressureAIFormulas {

// Returns the time between two uses of a card, in milliseconds. `unitCooldown` is in seconds.
float CalculateFrequency(float unitPowerLevel, float unitCooldown, float unitRatio, float pressure);
// Returns the combat value of a unit per millisecond of its card's cooldown.
float CalculatePowerLevel(const UnitStats& stats);

}  // namespace App::Battle::AISM::PressureAIFormulas
