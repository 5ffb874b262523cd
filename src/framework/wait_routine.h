#pragma once

#include <memory>

#include "engine/core/coroutine.h"

// The waits between the steps of one animation, such as the gains of a level-up:
//
//   WaitRoutine steps;
//   co_await steps.Start(0.5f);
//
// Skip ends the one that is running, and no other's.
class WaitRoutine {
public:
  Engine::Coroutine Start(float waitTime) { return Wait(skips, waitTime); }  // Of game time. 0 ends at once.
  void Skip() { ++*skips; }

private:
  static Engine::Coroutine Wait(std::shared_ptr<int> skips, float waitTime);
  std::shared_ptr<int> skips = std::make_shared<int>(0);
};
