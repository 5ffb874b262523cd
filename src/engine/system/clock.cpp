#include "engine/system/clock.h"

#include <atomic>
#include <chrono>

namespace Engine {

namespace {

const auto start = std::chrono::steady_clock::now();
std::atomic<bool> isByHand = false;
std::atomic<int64_t> utcStart = 0;
std::atomic<double> elapsed = 0;

}  // namespace

int64_t Clock::UtcMilliseconds() {
  if (isByHand) return utcStart + static_cast<int64_t>(elapsed * 1000 + 0.5);
  return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
      .count();
}

double Clock::RealSeconds() {
  if (isByHand) return elapsed;
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

void Clock::RunByHand(int64_t utcMilliseconds) {
  utcStart = utcMilliseconds;
  elapsed = 0;
  isByHand = true;
}

void Clock::Advance(double seconds) { elapsed = elapsed + seconds; }

void Clock::RunByItself() { isByHand = false; }
bool Clock::IsByHand() { return isByHand; }

}  // namespace Engine
