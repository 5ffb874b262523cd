/*
 * Sorts a picture into solid, clear and mixed cells, then picks large rectangles of solid and of
 * clear cells out of that grid. Look classifies the cells of one strip of rows, and Find turns the
 * cells of the whole picture into areas in pixels. Find derives its grid from CellSize for the
 * full width and height, so Look must be given that same size, and the cells must be joined row by
 * row from the top.
 */
#include "engine/draw/areas.h"

#include <algorithm>
#include <cstring>

namespace Engine {

int AreaFinder::CellSize(int width, int height) {
  int size = 8;
  while (std::max(width, height) > 64 * size) size *= 2;
  return size;
}

// Empties `cells` first, so strips have to be joined outside. Every strip but the last must be a
// multiple of cellSize high, or the rows won't fit the grid in Find.
void AreaFinder::Look(const Pixels& strip, int cellSize, std::vector<Cell>& cells) {
  constexpr uint32_t alpha = 0xff000000, unseen = 0x01010101;  // As it lies in memory; nobody sees 1 of 255.
  cells.clear();
  for (int top = 0; top < strip.Height; top += cellSize) {
    int bottom = std::min(top + cellSize, strip.Height);
    for (int left = 0; left < strip.Width; left += cellSize) {
      int right = std::min(left + cellSize, strip.Width);
      uint32_t all = ~0u, any = 0;
      // Stops as soon as the cell can be neither solid nor clear, as further rows can't change
      // that.
      for (int y = top; y < bottom && ((all & alpha) == alpha || !(any & ~unseen)); ++y) {
        const uint8_t* from = strip.At(left, y);
        for (int x = left; x < right; ++x, from += 4) {
          uint32_t pixel;
          std::memcpy(&pixel, from, 4);
          all &= pixel;
          any |= pixel;
        }
      }
      cells.push_back((all & alpha) == alpha ? Solid : any & ~unseen ? Mixed : Clear);
    }
  }
}

// The largest rectangle of such cells, in cells.
static Rect Largest(const std::vector<AreaFinder::Cell>& cells, int columns, AreaFinder::Cell kind) {
  struct Open {
    int Left, Height;
  };
  std::vector<Open> open;  // Rectangles that may go on to the right, each higher than the one before.
  std::vector<int> heights(size_t(columns) + 1);  // Of such cells one above the other. Beyond the right there are none.
  Rect best;
  int rows = int(cells.size()) / columns;
  for (int y = 0; y < rows; ++y) {
    for (int x = 0; x <= columns; ++x) {
      int& height = heights[size_t(x)];
      height = x < columns && cells[size_t(y * columns + x)] == kind ? height + 1 : 0;
      int left = x;
      // A lower column ends the higher rectangles. With heights 2, 3, 1, the third column closes 1
      // x 3 cells, then 2 x 2, and opens one of height 1 that starts at column 0, where the last
      // one closed began.
      for (; !open.empty() && open.back().Height >= height; open.pop_back()) {
        left = open.back().Left;
        int wide = x - left, high = open.back().Height;
        if (float(wide * high) > best.width * best.height)
          best = {float(left), float(y + 1 - high), float(wide), float(high)};
      }
      if (height > 0) open.push_back({left, height});
    }
  }
  return best;
}

Areas AreaFinder::Find(std::vector<Cell> cells, int width, int height) {
  Areas areas;
  int size = CellSize(width, height), columns = (width + size - 1) / size, rows = (height + size - 1) / size;
  if (int(cells.size()) != columns * rows) return areas;  // Some of it couldn't be read.
  auto find = [&](Cell kind, size_t most, std::vector<Rect>& found) {
    while (found.size() < most) {
      Rect best = Largest(cells, columns, kind);
      if (best.width * best.height * 32 < float(cells.size()) || best.width == 0) return;
      // Mixed matches neither kind, so later rounds find other cells and areas never overlap.
      for (int y = int(best.y); y < int(best.y + best.height); ++y)
        std::fill_n(&cells[size_t(y * columns) + size_t(best.x)], size_t(best.width), Mixed);
      // The last cells may jut out: 63 cells of 16 make 1008 pixels for a width of 1000.
      Vector2 end{std::min(float(width), (best.x + best.width) * float(size)),
                  std::min(float(height), (best.y + best.height) * float(size))};
      found.push_back(Rect::Between(best.Min() * float(size), end));
    }
  };
  find(Solid, 3, areas.Solid);
  find(Clear, 8, areas.Clear);
  return areas;
}

}  // namespace Engine
