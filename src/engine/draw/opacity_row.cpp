#include "engine/draw/opacity_row.h"

#include <algorithm>
#include <cstring>

namespace Engine {

int OpacityRow::CellSize(int width, int height) {
  int size = 8;
  while (std::max(width, height) > 64 * size) size *= 2;
  return size;
}

void OpacityRow::FindOpacity(const Pixels& strip, int cellSize, std::vector<OpacityRow>& rows) {
  // Bits of a pixel in memory. An alpha of 1 out of 255 is invisible.
  constexpr uint32_t alphaBits = 0xff000000, lowestBits = 0x01010101;
  rows.clear();
  for (int top = 0; top < strip.Height; top += cellSize) {
    int bottom = std::min(top + cellSize, strip.Height);
    OpacityRow& row = rows.emplace_back();
    uint64_t cell = 1;
    for (int left = 0; left < strip.Width; left += cellSize, cell <<= 1) {
      int right = std::min(left + cellSize, strip.Width);
      uint32_t all = ~0u, any = 0;
      for (int y = top; y < bottom && ((all & alphaBits) == alphaBits || !(any & ~lowestBits)); ++y) {
        const uint8_t* source = strip.At(left, y);
        for (int x = left; x < right; ++x, source += 4) {
          uint32_t pixel;
          std::memcpy(&pixel, source, 4);
          all &= pixel;
          any |= pixel;
        }
      }
      if ((all & alphaBits) == alphaBits) row.Solid |= cell;
      if (!(any & ~lowestBits)) row.Clear |= cell;
    }
  }
}

}  // namespace Engine
