/*
 * Prints the time since this file's static initialisation and since the previous printed step. The
 * first step counts from `start`, so both of its columns agree.
 */
#include "common/startup_timer.h"

#include <fmt/format.h>

#include <chrono>

namespace App {

using Milliseconds = std::chrono::duration<double, std::milli>;
using std::chrono::steady_clock;

static const auto start = steady_clock::now();

void StartupTimer::LogStep(std::string_view step) {
  if (!IsEnabled) return;
  static auto last = start;
  auto now = steady_clock::now();
  fmt::print("{:>6.0f} ms  {:<26} {:>5.0f} ms\n", Milliseconds(now - start).count(), step,
             Milliseconds(now - last).count());
  last = now;
}

}  // namespace App
