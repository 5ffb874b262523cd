#pragma once

#include <array>
#include <deque>
#include <memory>

#include "battle/sim/components/records.h"

namespace App::Battle {

// Stores the "souls" of the last ten units that died on each side, so that perks can resurrect them. Ignores units with
// the Spawn flag.
class DeathRecorder {
public:
  void AddSoul(CombatSide side, std::shared_ptr<UnitStats> unit);
  bool IsSoulAvailable(CombatSide side) const { return !deadUnits[size_t(side)].empty(); }
  std::shared_ptr<UnitStats> RemoveSoul(CombatSide side);  // Returns the unit that died first, or null.

private:
  std::array<std::deque<std::shared_ptr<UnitStats>>, 3> deadUnits;
};

}  // namespace App::Battle
