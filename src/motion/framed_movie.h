#pragma once

#include <vector>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "engine/core/reference.h"
#include "engine/draw/sprite_renderer.h"

namespace Lib {

// Plays a sequence of images, one per frame, on its object's SpriteRenderer, Image, or both. During playback, the whole
// game runs at FrameRate.
class FramedMovie final : public Engine::Component {
public:
  std::vector<Ref<const Engine::Sprite>> Sprites;
  int FrameRate = 30;
  bool SortBeforePlaying = false;  // By file name.
  bool AutoPlay = false;
  bool KeepLastFrame = false;  // If false, the renderers are disabled at the end.
  FIELDS(Sprites, FrameRate, SortBeforePlaying, AutoPlay, KeepLastFrame)

  void Play();  // Starts over if the movie is already playing.
  ::Event<> OnFinished;
  static void Sort(std::vector<Ref<const Engine::Sprite>>& list);

  void Started() override;
  void Disabled() override { RestoreFrameRate(); }  // In case the movie is interrupted.

private:
  Engine::Coroutine ShowAllSprites();
  void ShowSprite(const Ref<const Engine::Sprite>& sprite);
  void EnableRenderers(bool enable);
  void RestoreFrameRate();

  Engine::CoroutineHandle playback;
  int previousFrameRate = 0;  // 0 if nothing is playing.
};

}  // namespace Lib
