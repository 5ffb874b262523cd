#include "framework/wait_routine.h"

#include "engine/core/frame_time.h"

Engine::Coroutine WaitRoutine::Wait(std::shared_ptr<int> skipCount, float waitTime) {
  double endTime = Engine::Time.Now + double(waitTime);
  int countAtStart = *skipCount;  // Skip increases the count, which ends this pause.
  while (Engine::Time.Now < endTime && *skipCount == countAtStart) co_await Engine::NextFrame();
}
