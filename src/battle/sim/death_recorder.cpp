/*
 * Keeps a queue of dead units for each side: deaths are appended at the back, and resurrection
 * takes the oldest from the front.
 */
#include "battle/sim/death_recorder.h"

#include "battle/sim/stats.h"

namespace App::Battle {

namespace {
constexpr size_t MaxSouls = 10;  // For each side.
}

void DeathRecorder::AddSoul(CombatSide side, std::shared_ptr<UnitStats> unit) {
  if (unit->Spawn) return;  // Units with the "#Spawn" perk can't be resurrected.
  auto& recordedUnits = deadUnits[size_t(side)];
  // Makes room before the append, so the eleventh death pushes out the first.
  if (recordedUnits.size() == MaxSouls) recordedUnits.pop_front();
  recordedUnits.push_back(std::move(unit));
}

std::shared_ptr<UnitStats> DeathRecorder::RemoveSoul(CombatSide side) {
  auto& recordedUnits = deadUnits[size_t(side)];
  if (recordedUnits.empty()) return nullptr;
  std::shared_ptr<UnitStats> oldest = std::move(recordedUnits.front());
  recordedUnits.pop_front();
  return oldest;
}

}  // namespace App::Battle
