#pragma once

#include <memory>

#include "engine/core/coroutine.h"

// Pauses between the steps of an animation, such as the gains of a level-up. The player can skip them:
//
//   WaitRoutine steps;
//   co_await steps.Start(0.5f);
//
// Skip only ends the current pause, and has no effect on other instances.
class WaitRoutine {
public:
  // Waits for some seconds of game time. 0 doesn't wait.
  Engine::Coroutine Start(float waitTime) { return Wait(skipCount, waitTime); }
  void Skip() { ++*skipCount; }

private:
  static Engine::Coroutine Wait(std::shared_ptr<int> skipCount, float waitTime);
  std::shared_ptr<int> skipCount = std::make_shared<int>(0);
};
