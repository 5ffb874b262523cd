#pragma once

#include <vector>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "engine/core/reference.h"
#include "engine/draw/sprite_renderer.h"

namespace Lib {

// Plays a series of images, one per frame. Shows them on the sprite renderer of its object, its Image, or both. While
// it plays, the whole game runs at its frame rate.
class FramedMovie final : public Engine::Component {
public:
  std::vector<Ref<const Engine::Sprite>> Sprites;
  int FrameRate = 30;
  bool SortBeforePlaying = false;  // By file name.
  bool AutoPlay = false;
  bool KeepLastFrame = false;  // If false, the renderers are disabled at the end.
  FIELDS(Sprites, FrameRate, SortBeforePlaying, AutoPlay, KeepLastFrame)

  void Play();  // Starts from the beginning, even if it is already playing.
  ::Event<> OnFinished;
  static void Sort(std::vector<Ref<const Engine::Sprite>>& list);

  void Started() override;
  void Disabled() override { RestoreFrameRate(); }  // The movie may be interrupted.

private:
  Engine::Coroutine ShowAllSprites();
  void ShowSprite(const Ref<const Engine::Sprite>& sprite);
  void EnableRenderers(bool enable);
  void RestoreFrameRate();

  Engine::CoroutineHandle playback;
  int previousFrameRate = 0;  // 0 if nothing is playing.
};

}  // namespace Lib
