#pragma once

#include <algorithm>
#include <functional>
#include <string>
#include <vector>

#include "battle/sim/components/records.h"

namespace App::Vis {

// The kinds of units that each side can bring, with the area that one takes up. Sorted, the largest come first: each
// kind walks in a strip of its own, the largest at the back of the lane.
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
