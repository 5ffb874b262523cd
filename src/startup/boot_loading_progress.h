#pragma once

#include <vector>

#include "engine/core/component_class.h"
#include "engine/core/coroutine.h"

namespace App {

// Moves the loading bar while the game starts. Each finished step sets the bar to the step's value in LoadProgress.
// From there, the bar moves slowly towards the next value, unless that is the last one.
class BootLoadingProgress final : public Engine::Component {
public:
  struct Progress {
    int Normal = 0;   // Percent.
    int Special = 0;  // Percent for players who haven't won their first battle yet.
    FIELDS(Normal, Special)
  };
  std::vector<Progress> LoadProgress;
  float ExpectedTime = 20;  // How many seconds the bar would take to move from 0 to 100 percent by itself.
  FIELDS(Required(LoadProgress), ExpectedTime)

  void TickLoading();  // Call this when a step is finished.

private:
  Engine::Coroutine MoveBar(Progress start, Progress end);

  size_t tickCounter = 0;
  Engine::CoroutineHandle barAnimation;
};

}  // namespace App
