#pragma once

#include <cstdint>
#include <vector>

#include "engine/draw/pixels.h"

namespace Engine {

// Records where an image is opaque and hides everything behind it, and where it is completely transparent. The image is
// divided into at most 64 x 64 cells. This is one row of them, with one bit for each cell; the lowest bit is the
// left-most cell.
struct OpacityRow {
  uint64_t Solid = 0, Clear = 0;

  // Returns the width and height of the cells of an image. Larger images have larger cells.
  static int CellSize(int width, int height);
  static void FindOpacity(const Pixels& strip, int cellSize, std::vector<OpacityRow>& rows);
};

}  // namespace Engine
