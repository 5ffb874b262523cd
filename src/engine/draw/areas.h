#pragma once

#include <cstdint>
#include <vector>

#include "base/vector.h"
#include "engine/draw/pixels.h"

namespace Engine {

// What somebody who paints it wants to know of a picture, in its pixels from the upper left: where it hides all that lies
// behind it, and where there is nothing of it.
struct Areas {
  std::vector<Rect> Solid, Clear;
};

// Looks at a picture cell by cell, from the top. Cells of a large one are larger.
class AreaFinder {
public:
  enum Cell : uint8_t { Mixed, Solid, Clear };
  static int CellSize(int width, int height);
  static void Look(const Pixels& strip, int cellSize, std::vector<Cell>& cells);

  // All cells of a picture.
  static Areas Find(std::vector<Cell> cells, int width, int height);
};

}  // namespace Engine
