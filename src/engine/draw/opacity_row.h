#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/pixels.h"

namespace Engine {

// One row of an image's opacity map. The map divides the image into at most 64 x 64 cells. Each cell has one bit; the
// lowest bit is the leftmost cell. `Solid` marks the cells that are completely opaque, so they hide everything behind
// them. `Clear` marks those that are completely transparent.
struct OpacityRow {
  uint64_t Solid = 0, Clear = 0;

  // Returns the width and height of an image's cells. Larger images have larger cells.
  static int CellSize(int width, int height);
  static void FindOpacity(const Pixels& strip, int cellSize, std::vector<OpacityRow>& rows);
};

}  // namespace Engine
