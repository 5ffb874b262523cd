#pragma once

#include <cstdint>

namespace Engine {

// The device's clocks. They can be read from any thread and change during a frame. After UseManualTime, as in most
// headless runs, they only advance when Advance is called.
class Clock {
public:
  static int64_t UtcMilliseconds();
  static int64_t UtcSeconds() { return UtcMilliseconds() / 1000; }
  static double RealSeconds();  // Since the program started or UseManualTime was called. Unaffected by date changes.

  static void UseManualTime(int64_t utcMilliseconds);
  static void Advance(double seconds);
  static void UseSystemTime();
  static bool IsManual();
  // Simulates a change to the device's date. RealSeconds isn't affected.
  static void ShiftDate(int64_t milliseconds);
};

}  // namespace Engine
