#pragma once

#include <string_view>

namespace App {

// Tells how long the steps of the game's start take. Silent unless somebody asks: `vyx --times`.
class StartTimes {
public:
  static inline bool AreShown = false;
  static void Done(std::string_view step);
};

}  // namespace App
