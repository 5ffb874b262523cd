#include "engine/system/clock.h"

#include <atomic>
#include <chrono>

namespace Engine {

namespace {

const auto start = std::chrono::steady_clock::now();
std::atomic<bool> isManual = false;
std::atomic<int64_t> utcStart = 0;
std::atomic<double> elapsed = 0;
std::atomic<int64_t> dateOffset = 0;

}  // namespace

int64_t Clock::UtcMilliseconds() {
  if (isManual) return dateOffset + utcStart + int64_t(elapsed * 1000 + 0.5);
  auto now = std::chrono::system_clock::now().time_since_epoch();
  return dateOffset + std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

double Clock::RealSeconds() {
  if (isManual) return elapsed;
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Clock::UseManualTime(int64_t utcMilliseconds) {
  dateOffset = 0;
  utcStart = utcMilliseconds;
  elapsed = 0;
  isManual = true;
}

void Clock::Advance(double seconds) { elapsed = elapsed + seconds; }

void Clock::UseSystemTime() { isManual = false; }
void Clock::ShiftDate(int64_t milliseconds) { dateOffset += milliseconds; }
bool Clock::IsManual() { return isManual; }

}  // namespace Engine
