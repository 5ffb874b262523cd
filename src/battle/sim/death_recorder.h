#pragma once

#include <array>
#include <deque>
#include <memory>

#include "battle/sim/components/records.h"

namespace App::Battle {

// Remembers the last ten units that died on each side, so that perks can resurrect them. Ignores units with the flag
// Spawn.
class DeathRecorder {
public:
  void AddSoul(CombatSide side, std::shared_ptr<UnitStats> soul);
  bool IsSoulAvailable(CombatSide side) const { return !souls[size_t(side)].empty(); }
  std::shared_ptr<UnitStats> RemoveSoul(CombatSide side);  // Returns the oldest soul, or null if there is none.

private:
  std::array<std::deque<std::shared_ptr<UnitStats>>, 3> souls;
};

}  // namespace App::Battle
