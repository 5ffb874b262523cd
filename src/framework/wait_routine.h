#pragma once

#include <memory>

#include "engine/core/coroutine.h"

// Skippable pauses between the steps of an animation, such as the stats that are revealed one by one after a level-up:
//
//   WaitRoutine steps;
//   co_await steps.Start(0.5f);
//
// Skip ends the current pause, but not later ones.
class WaitRoutine {
public:
  // Waits for `waitTime` seconds of game time. If it is 0, doesn't even wait for the next frame.
  Engine::Coroutine Start(float waitTime) { return Wait(skipCount, waitTime); }
  void Skip() { ++*skipCount; }

private:
  static Engine::Coroutine Wait(std::shared_ptr<int> skipCount, float waitTime);
  std::shared_ptr<int> skipCount = std::make_shared<int>(0);
};
