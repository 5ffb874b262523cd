#pragma once

#include <functional>

#include "engine/core/component.h"
#include "engine/draw/sprite_renderer.h"

namespace App::Vis {

// A dark overlay that covers the main camera's view during cut scenes. Part of Prefabs/Battle/Env/DimBg.
class DimBg final : public Engine::Component {
public:
  std::function<void()> FinishedAction;  // Called at the end of FadeToAlpha.
  // Fades the overlay from one alpha value to another. A change from 0 to 1 takes `secondsForFullFade`, and a smaller
  // one proportionally less.
  void FadeToAlpha(float fromAlpha, float toAlpha, float secondsForFullFade);

  void Created() override;
  void LateFrame() override;  // Follows the camera.

private:
  Ref<Engine::SpriteRenderer> sprite;
};

}  // namespace App::Vis
