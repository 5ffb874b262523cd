#include "engine/draw/opacity_row.h"

#include <algorithm>
#include <cstring>

namespace Engine {

int OpacityRow::CellSize(int width, int height) {
  int size = 8;
  while (std::max(width, height) > 64 * size) size *= 2;  // A row has one bit for each of its 64 cells.
  return size;
}

void OpacityRow::FindOpacity(const Pixels& strip, int cellSize, std::vector<OpacityRow>& rows) {
  // Bit masks for a pixel. isClear ignores the lowest bit of each channel, because an alpha of 1 out of 255 is
  // invisible.
  constexpr uint32_t alphaBits = 0xff000000, lowestBits = 0x01010101;
  rows.clear();
  for (int top = 0; top < strip.Height; top += cellSize) {
    int bottom = std::min(top + cellSize, strip.Height);
    OpacityRow& row = rows.emplace_back();
    uint64_t cellBit = 1;
    for (int left = 0; left < strip.Width; left += cellSize, cellBit <<= 1) {
      int right = std::min(left + cellSize, strip.Width);
      uint32_t commonBits = ~0u, usedBits = 0;  // Bits set in all of the cell's pixels, and in at least one of them.
      auto isSolid = [&] { return (commonBits & alphaBits) == alphaBits; };
      auto isClear = [&] { return (usedBits & ~lowestBits) == 0; };
      for (int y = top; y < bottom && (isSolid() || isClear()); ++y) {
        const uint8_t* source = strip.At(left, y);
        for (int x = left; x < right; ++x, source += 4) {
          uint32_t pixel;
          std::memcpy(&pixel, source, 4);
          commonBits &= pixel;
          usedBits |= pixel;
        }
      }
      if (isSolid()) row.Solid |= cellBit;
      if (isClear()) row.Clear |= cellBit;
    }
  }
}

}  // namespace Engine
