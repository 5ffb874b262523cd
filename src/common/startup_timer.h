#pragma once

#include <string_view>

namespace App {

// Prints the duration of each step of the game's startup. Enabled by `vyx --times`.
class StartupTimer {
public:
  static inline bool IsEnabled = false;
  static void LogStep(std::string_view step);
};

}  // namespace App
