#pragma once

#include <functional>

#include "engine/core/component.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// A dark sheet over all that the main camera sees, for scenes: Prefabs/Battle/Env/DimBg.
class DimBg final : public Engine::Component {
public:
  std::function<void()> FinishedAction;                         // The sheet is as dark as it was meant to be.
  void FadeToAlpha(float from, float to, float secondsForAll);  // A part of the way takes a part of the time.

  void Created() override;
  void LateFrame() override;  // It stays before the camera.

private:
  Ref<Engine::SpriteRenderer> sprite;
};

}  // namespace App::Vis
