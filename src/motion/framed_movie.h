#pragma once

#include <vector>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "engine/core/reference.h"
#include "engine/draw/sprite_renderer.h"

namespace Lib {

// A flip book: one picture a frame on the object's sprite, its image or both. While it plays, the game runs at the
// movie's frame rate.
class FramedMovie final : public Engine::Component {
public:
  std::vector<Ref<const Engine::Sprite>> Sprites;
  int FrameRate = 30;
  bool SortBeforePlaying = false;  // By name.
  bool AutoPlay = false;
  bool KeepLastFrame = false;  // Else there is nothing to be seen afterwards.
  FIELDS(Sprites, FrameRate, SortBeforePlaying, AutoPlay, KeepLastFrame)

  void Play();  // From the beginning, also when it plays already.
  ::Event<> OnFinished;
  static void Sort(std::vector<Ref<const Engine::Sprite>>& list);

  void Started() override;
  void Disabled() override { End(); }

private:
  Engine::Coroutine Show();
  void Show(const Ref<const Engine::Sprite>& sprite);
  void EnableRenderers(bool enable);
  void End();

  Engine::CoroutineHandle playing;
  int previousFrameRate = 0;  // 0 while it doesn't play.
};

}  // namespace Lib
