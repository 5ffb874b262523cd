#pragma once

#include <cstdint>

namespace Engine {

// The device's clocks. They are read live, from any thread; a headless run moves them on by hand.
class Clock {
public:
  static int64_t UtcMilliseconds();
  static int64_t UtcSeconds() { return UtcMilliseconds() / 1000; }
  static double RealSeconds();  // Since the program started; a change of the device's date doesn't touch it.

  static void UseManualTime(int64_t utcMilliseconds);  // From now on time stands still but for Advance.
  static void Advance(double seconds);
  static void UseSystemTime();
  static bool IsManual();
  static void ShiftDate(int64_t milliseconds);  // As who sets the device's date does it: no time passes.
};

}  // namespace Engine
