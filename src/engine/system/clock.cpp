/*
 * Tells the date and the elapsed time from the system clocks or from a manual counter, depending
 * on a flag that is checked on each call.
 */
#include "engine/system/clock.h"

#include <atomic>
#include <chrono>

namespace Engine {

namespace {

const auto programStart = std::chrono::steady_clock::now();
std::atomic<bool> isManual = false;
std::atomic<int64_t> manualUtcStart = 0;
std::atomic<double> manualSeconds = 0;
std::atomic<int64_t> dateOffset = 0;

}  // namespace

int64_t Clock::UtcMilliseconds() {
  // Adding 0.5 rounds to the nearest millisecond: 0.0167 seconds count as 17.
  if (isManual) return dateOffset + manualUtcStart + int64_t(manualSeconds * 1000 + 0.5);
  auto now = std::chrono::system_clock::now().time_since_epoch();
  return dateOffset + std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

double Clock::RealSeconds() {
  if (isManual) return manualSeconds;
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - programStart).count();
}

void Clock::UseManualTime(int64_t utcMilliseconds) {
  dateOffset = 0;
  manualUtcStart = utcMilliseconds;
  manualSeconds = 0;
  // Set last, so that a thread that sees manual mode also sees the new start values.
  isManual = true;
}

void Clock::Advance(double seconds) { manualSeconds = manualSeconds + seconds; }

// A shifted date stays shifted here; only UseManualTime resets the offset.
void Clock::UseSystemTime() { isManual = false; }
void Clock::ShiftDate(int64_t milliseconds) { dateOffset += milliseconds; }
bool Clock::IsManual() { return isManual; }

}  // namespace Engine
