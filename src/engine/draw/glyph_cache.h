#pragma once

namespace Engine {

// Every letter is drawn once for each size, and place between pixels, in which somebody sees it. Who plays for hours
// sees too many to keep them all.
class GlyphCache {
public:
  static bool IsFull();
  static void ClearCache();  // All of them. Whoever shows a text has to build it anew.
};

}  // namespace Engine
