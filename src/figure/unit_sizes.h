#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "battle/sim/components/records.h"

namespace App::Vis {

// The kinds of units that each side can use, and the area that a unit of each kind covers. `Sort` puts the largest
// first. Each kind walks in its own strip of the lane, with the largest at the back.
struct UnitSizes {
  struct UnitSurface {
    std::string UnitId;
    float Surface = 0;
  };
  std::vector<UnitSurface> PlayerUnits;
  std::vector<UnitSurface> EnemyUnits;

  std::vector<UnitSurface>& ForSide(Battle::CombatSide side) {
    return side == Battle::CombatSide::Player ? PlayerUnits : EnemyUnits;
  }
  void Sort() {
    std::ranges::sort(PlayerUnits, std::greater(), &UnitSurface::Surface);
    std::ranges::sort(EnemyUnits, std::greater(), &UnitSurface::Surface);
  }
};

}  // namespace App::Vis
