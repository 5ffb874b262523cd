#pragma once

namespace Engine {

// The images of all glyphs that have been drawn. There is one for each size and subpixel offset at which a glyph was
// visible, which is too many to keep after hours of play.
class GlyphCache {
public:
  static bool IsFull();
  static void ClearCache();  // Every text has to build its mesh again afterwards.
};

}  // namespace Engine
