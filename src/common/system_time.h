#pragma once

#include <cstdint>

namespace App {

// The current time in Unix seconds. UtcFrameTime is updated once per frame, so that all scheduled actions in a frame
// get the same time.
class SystemTime {
public:
  static inline int64_t UtcFrameTime = 0;

  static int64_t UtcNow();
  static void UpdateFrametime() { UtcFrameTime = UtcNow(); }
};

}  // namespace App
