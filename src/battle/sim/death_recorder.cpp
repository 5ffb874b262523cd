#include "battle/sim/death_recorder.h"

#include "battle/sim/stats.h"

namespace App::Battle {

namespace {
constexpr size_t MaxSouls = 10;  // For each side.
}

void DeathRecorder::AddSoul(CombatSide side, std::shared_ptr<UnitStats> soul) {
  if (soul->Spawn) return;
  auto& queue = souls[size_t(side)];
  if (queue.size() == MaxSouls) queue.pop_front();
  queue.push_back(std::move(soul));
}

std::shared_ptr<UnitStats> DeathRecorder::RemoveSoul(CombatSide side) {
  auto& queue = souls[size_t(side)];
  if (queue.empty()) return nullptr;
  std::shared_ptr<UnitStats> oldest = std::move(queue.front());
  queue.pop_front();
  return oldest;
}

}  // namespace App::Battle
