/*
 * Reads the engine's clock on each call, unlike the cached UtcFrameTime.
 */
#include "common/system_time.h"

#include "engine/system/clock.h"

namespace App {

int64_t SystemTime::UtcNow() { return Engine::Clock::UtcSeconds(); }

}  // namespace App
