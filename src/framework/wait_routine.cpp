#include "framework/wait_routine.h"

#include "engine/core/frame_time.h"

Engine::Coroutine WaitRoutine::Wait(std::shared_ptr<int> skips, float waitTime) {
  double end = Engine::Time.Now + double(waitTime);
  int before = *skips;
  while (Engine::Time.Now < end && *skips == before) co_await Engine::NextFrame();
}
