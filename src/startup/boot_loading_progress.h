#pragma once

#include <vector>

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App {

// Moves the loading bar while the game starts. Each finished step sets it to the step's value in LoadProgress. From
// there it glides towards the next value, unless that is the last one.
class BootLoadingProgress final : public Engine::Component {
public:
  struct Progress {
    int Normal = 0;   // Percent.
    int Special = 0;  // Percent for players who haven't won their first battle yet.
    FIELDS(Normal, Special)
  };
  std::vector<Progress> LoadProgress;
  float ExpectedTime = 20;  // Seconds in which the bar would glide from 0 to 100 percent.
  FIELDS(Required(LoadProgress), ExpectedTime)

  void TickLoading();

private:
  Engine::Coroutine Glide(Progress from, Progress to);

  size_t tickCounter = 0;
  Engine::CoroutineHandle glide;
};

}  // namespace App
