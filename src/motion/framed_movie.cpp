#include "motion/framed_movie.h"

#include <algorithm>

#include "engine/canvas/image.h"
#include "engine/core/frame_time.h"

namespace Lib {

void FramedMovie::Sort(std::vector<Ref<const Engine::Sprite>>& list) {
  std::ranges::sort(list, {}, [](const Ref<const Engine::Sprite>& sprite) {
    return sprite ? sprite->Path.substr(sprite->Path.rfind('/') + 1) : "";
  });
}

void FramedMovie::Started() {
  if (SortBeforePlaying) Sort(Sprites);
  if (AutoPlay) Play();
}

void FramedMovie::Play() {
  playing.Stop();
  End();
  previousFrameRate = Engine::Time.TargetRate;
  Engine::Time.TargetRate = FrameRate;
  playing = Engine::Run(this, Show());
}

Engine::Coroutine FramedMovie::Show() {
  EnableRenderers(true);
  for (const Ref<const Engine::Sprite>& sprite : Sprites) {
    Show(sprite);
    co_await Engine::NextFrame();
  }
  if (!KeepLastFrame) EnableRenderers(false);
  End();
  OnFinished();
}

void FramedMovie::Show(const Ref<const Engine::Sprite>& sprite) {
  if (Ref<Engine::SpriteRenderer> renderer = Get<Engine::SpriteRenderer>()) renderer->Sprite = sprite;
  if (Ref<Engine::Image> image = Get<Engine::Image>()) image->SetSprite(sprite);
}

void FramedMovie::EnableRenderers(bool enable) {
  if (Ref<Engine::SpriteRenderer> renderer = Get<Engine::SpriteRenderer>()) renderer->SetEnabled(enable);
  if (Ref<Engine::Image> image = Get<Engine::Image>()) image->SetEnabled(enable);
}

// Restores the frame rate of the game, even if the movie is interrupted.
void FramedMovie::End() {
  if (previousFrameRate) Engine::Time.TargetRate = previousFrameRate;
  previousFrameRate = 0;
}

}  // namespace Lib
