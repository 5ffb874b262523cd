#pragma once

#include "engine/draw/font.h"

namespace Engine {

// A font for large, celebratory titles. Its letters are lit from above and have a visible lower edge.
struct EmbossedFont final : Font {
  using Font::Font;
  Color Edge;
  float EdgeHeight = 0;  // How far the edge extends below the letter, relative to the font size.
};

}  // namespace Engine
