/*
 * Moves the loading bar through the steps in LoadProgress. TickLoading jumps to the value of the
 * finished step, and then lets MoveBar approach the next one frame by frame. The two share
 * barAnimation, so that only one animation moves the bar at a time.
 */
#include "startup/boot_loading_progress.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "ui/level_loading_visual.h"

namespace App {

using Ui::LevelLoadingVisual;

void BootLoadingProgress::TickLoading() {
  // Otherwise, the previous animation would keep overwriting the new value.
  barAnimation.Stop();
  Progress progress = LoadProgress[tickCounter];
  LevelLoadingVisual::SetProgress(float(progress.Normal), float(progress.Special));
  size_t lastIndex = LoadProgress.size() - 1;
  // With three entries, the ticks show entries 0, 1 and 2, and any further tick shows 2 again.
  // Only the first tick starts an animation.
  tickCounter = std::min(tickCounter + 1, lastIndex);
  // Don't move to the end before the last step is done.
  if (tickCounter < lastIndex) barAnimation = Engine::Run(this, MoveBar(progress, LoadProgress[tickCounter]));
}

Engine::Coroutine BootLoadingProgress::MoveBar(Progress start, Progress end) {
  // With an ExpectedTime of 20, moving from 20 to 35 percent takes 3 seconds. Special covers its
  // own distance in the same time.
  float duration = ExpectedTime * float(end.Normal - start.Normal) / 100;
  // Equal values would otherwise lead to a division by zero below.
  if (duration <= 0) {
    LevelLoadingVisual::SetProgress(float(end.Normal), float(end.Special));
    co_return;
  }
  double startTime = Engine::Time.Now;
  // The share is checked before each update, so the bar never passes the end value, but may stop
  // slightly short of it.
  for (float elapsedShare = 0; elapsedShare <= 1; elapsedShare = float(Engine::Time.Now - startTime) / duration) {
    auto interpolate = [elapsedShare](int startPercent, int endPercent) {
      return float(startPercent) + elapsedShare * float(endPercent - startPercent);
    };
    LevelLoadingVisual::SetProgress(interpolate(start.Normal, end.Normal), interpolate(start.Special, end.Special));
    co_await Engine::NextFrame();
  }
}

}  // namespace App
