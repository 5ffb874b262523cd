#pragma once

#include "engine/draw/font.h"

namespace Engine {

// Big letters for moments of joy: light above, in their own colour below, and standing on an edge.
struct EmbossedFont final : Font {
  using Font::Font;
  Color Edge;
  float EdgeHeight = 0;  // How far the edge is seen below the letter; part of the text's size.
};

}  // namespace Engine
