#include "engine/system/clock.h"

#include <atomic>
#include <chrono>

namespace Engine {

namespace {

const auto start = std::chrono::steady_clock::now();
std::atomic<bool> isByHand = false;
std::atomic<int64_t> utcStart = 0;
std::atomic<double> elapsed = 0;
std::atomic<int64_t> moved = 0;

}  // namespace

int64_t Clock::UtcMilliseconds() {
  if (isByHand) return moved + utcStart + int64_t(elapsed * 1000 + 0.5);
  auto now = std::chrono::system_clock::now().time_since_epoch();
  return moved + std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
}

double Clock::RealSeconds() {
  if (isByHand) return elapsed;
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Clock::RunByHand(int64_t utcMilliseconds) {
  moved = 0;
  utcStart = utcMilliseconds;
  elapsed = 0;
  isByHand = true;
}

void Clock::Advance(double seconds) { elapsed = elapsed + seconds; }

void Clock::RunByItself() { isByHand = false; }
void Clock::MoveDate(int64_t milliseconds) { moved += milliseconds; }
bool Clock::IsByHand() { return isByHand; }

}  // namespace Engine
