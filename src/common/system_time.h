#pragma once

#include <cstdint>

namespace App {

// The clock outside battles: Unix seconds, taken once a frame, so that all that runs in one frame agrees on "now".
class SystemTime {
public:
  static inline int64_t UtcFrameTime = 0;

  static int64_t UtcNow();
  static void UpdateFrametime() { UtcFrameTime = UtcNow(); }
};

}  // namespace App
