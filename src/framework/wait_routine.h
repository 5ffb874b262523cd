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
  Engine::Coroutine Start(float waitTime) { return Wait(skips, waitTime); }  // In seconds of game time. 0 doesn't wait.
  void Skip() { ++*skips; }

private:
  static Engine::Coroutine Wait(std::shared_ptr<int> skips, float waitTime);
  std::shared_ptr<int> skips = std::make_shared<int>(0);
};
