#pragma once

#include <string_view>

namespace App {

// Prints how long the steps of the game's start take. Enabled by `vyx --times`.
class StartupTimer {
public:
  static inline bool IsEnabled = false;
  static void LogStep(std::string_view step);
};

}  // namespace App
