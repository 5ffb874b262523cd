#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/pixels.h"

namespace Engine {

// What somebody who paints a picture wants to know of it: where it hides all that lies behind it, and where there is
// nothing of it. That is known cell by cell, of at most 64 x 64. This is a row of them, with a bit for each from the left.
struct OpacityRow {
  uint64_t Solid = 0, Clear = 0;

  static int CellSize(int width, int height);  // Of a picture: cells of a large one are larger.
  static void Find(const Pixels& strip, int cellSize, std::vector<OpacityRow>& rows);
};

}  // namespace Engine
