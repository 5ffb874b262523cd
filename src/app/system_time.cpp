/*
 * Reads the system clock as whole seconds since the Unix epoch.
 */
#include "app/system_time.h"

#include <chrono>

namespace App {

int64_t SystemTime::UtcNow() {
  return std::chrono::duration_cast<std::chrono::seconds>(std::chrono::system_clock::now().time_since_epoch()).count();
}

}  // namespace App
