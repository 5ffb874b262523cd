#pragma once

#include <array>
#include <deque>
#include <memory>

#include "battle/sim/components/records.h"

namespace App::Battle {

// The souls of each side's last ten dead, for those who bring them back.
class DeathRecorder {
public:
  void AddSoul(CombatSide side, std::shared_ptr<UnitStats> soul);
  bool IsSoulAvailable(CombatSide side) const { return !souls[size_t(side)].empty(); }
  std::shared_ptr<UnitStats> RemoveSoul(CombatSide side);  // The oldest; none when there is none.

private:
  std::array<std::deque<std::shared_ptr<UnitStats>>, 3> souls;
};

}  // namespace App::Battle
