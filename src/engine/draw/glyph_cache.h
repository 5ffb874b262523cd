#pragma once

namespace Engine {

// The cached images of all glyphs. Each size and subpixel offset of a glyph needs an image of its own, so the cache has
// to be cleared now and then during long sessions.
class GlyphCache {
public:
  static bool IsFull();
  static void ClearCache();  // All text meshes have to be rebuilt afterwards.
};

}  // namespace Engine
