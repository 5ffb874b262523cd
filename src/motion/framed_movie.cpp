/*
 * Plays a list of sprites with a coroutine that shows one per frame while the global target frame
 * rate is replaced by the movie's own. The old rate comes back after the last sprite, when the
 * component is disabled, or when Play is called again.
 */
#include "motion/framed_movie.h"

#include <algorithm>

#include "engine/canvas/image.h"
#include "engine/core/frame_time.h"

namespace Lib {

void FramedMovie::Sort(std::vector<Ref<const Engine::Sprite>>& list) {
  // Without a slash, rfind returns npos and adding 1 wraps to 0, so the whole path is the key.
  // Null sprites get an empty key and move to the front. Names compare as text, so "10" comes
  // before "2".
  std::ranges::sort(list, {}, [](const Ref<const Engine::Sprite>& sprite) {
    return sprite ? sprite->Path.substr(sprite->Path.rfind('/') + 1) : "";
  });
}

void FramedMovie::Started() {
  if (SortBeforePlaying) Sort(Sprites);
  if (AutoPlay) Play();
}

void FramedMovie::Play() {
  playback.Stop();
  RestoreFrameRate();  // Otherwise, an interrupted playback's frame rate would be saved as the previous one.
  previousFrameRate = Engine::Time.TargetRate;
  Engine::Time.TargetRate = FrameRate;
  playback = Engine::Run(this, ShowAllSprites());
}

Engine::Coroutine FramedMovie::ShowAllSprites() {
  EnableRenderers(true);
  for (const Ref<const Engine::Sprite>& sprite : Sprites) {
    ShowSprite(sprite);
    // Also waits after the last sprite, so that it is shown for a frame before the renderers may
    // be disabled.
    co_await Engine::NextFrame();
  }
  if (!KeepLastFrame) EnableRenderers(false);
  // Comes before OnFinished so that listeners already see the game's own frame rate.
  RestoreFrameRate();
  OnFinished();
}

void FramedMovie::ShowSprite(const Ref<const Engine::Sprite>& sprite) {
  if (Ref<Engine::SpriteRenderer> renderer = Get<Engine::SpriteRenderer>()) renderer->Sprite = sprite;
  if (Ref<Engine::Image> image = Get<Engine::Image>()) image->SetSprite(sprite);
}

void FramedMovie::EnableRenderers(bool enable) {
  if (Ref<Engine::SpriteRenderer> renderer = Get<Engine::SpriteRenderer>()) renderer->SetEnabled(enable);
  if (Ref<Engine::Image> image = Get<Engine::Image>()) image->SetEnabled(enable);
}

void FramedMovie::RestoreFrameRate() {
  if (previousFrameRate) Engine::Time.TargetRate = previousFrameRate;
  previousFrameRate = 0;
}

}  // namespace Lib
