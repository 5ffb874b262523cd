#pragma once

namespace Engine {

// The cached images of all glyphs. Each size and subpixel offset of a glyph needs an image of its own, so the cache
// becomes too large over hours of play.
class GlyphCache {
public:
  static bool IsFull();
  static void ClearCache();  // All texts have to rebuild their meshes afterwards.
};

}  // namespace Engine
