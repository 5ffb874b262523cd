#include "startup/boot_loading_progress.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "ui/level_loading_visual.h"

namespace App {

using Ui::LevelLoadingVisual;

void BootLoadingProgress::TickLoading() {
  glide.Stop();
  Progress shown = LoadProgress[tickCounter];
  LevelLoadingVisual::SetProgress(float(shown.Normal), float(shown.Special));
  size_t last = LoadProgress.size() - 1;
  tickCounter = std::min(tickCounter + 1, last);
  // Don't glide to the end before the last step is done.
  if (tickCounter < last) glide = Engine::Run(this, Glide(shown, LoadProgress[tickCounter]));
}

Engine::Coroutine BootLoadingProgress::Glide(Progress from, Progress to) {
  float duration = ExpectedTime * float(to.Normal - from.Normal) / 100;
  if (duration <= 0) {
    LevelLoadingVisual::SetProgress(float(to.Normal), float(to.Special));
    co_return;
  }
  double start = Engine::Time.Now;
  for (float t = 0; t <= 1; t = float(Engine::Time.Now - start) / duration) {
    auto interpolate = [t](int a, int b) { return std::min(float(a) + t * float(b - a), float(b)); };
    LevelLoadingVisual::SetProgress(interpolate(from.Normal, to.Normal), interpolate(from.Special, to.Special));
    co_await Engine::NextFrame();
  }
}

}  // namespace App
