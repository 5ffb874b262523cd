#pragma once

#include <string_view>

namespace App {

// Tells how long the steps of the game's start take. Silent unless somebody asks: `vyx --times`.
class StartupTimer {
public:
  static inline bool IsEnabled = false;
  static void LogStep(std::string_view step);
};

}  // namespace App
