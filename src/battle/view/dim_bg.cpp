/*
 * Covers the main camera's view with a sprite that LateFrame re-centres and resizes, while a tween
 * changes its alpha. Created has to run first, because the other methods use the sprite it finds.
 * Set FinishedAction before calling FadeToAlpha.
 */
#include "battle/view/dim_bg.h"

#include <cmath>

#include "engine/core/tween.h"
#include "engine/core/world.h"
#include "engine/draw/camera.h"

namespace App::Vis {

namespace {

Ref<Engine::Camera> MainCamera() {
  Ref<Engine::Object> owner = Engine::World::Current().FindTagged("MainCamera");
  return owner ? owner->Get<Engine::Camera>() : nullptr;
}

}  // namespace

void DimBg::Created() { sprite = Get<Engine::SpriteRenderer>(); }

void DimBg::LateFrame() {
  constexpr float scale = 2;  // The overlay is larger than the view, because the camera can be tilted.
  Ref<Engine::Camera> camera = MainCamera();
  if (!camera) return;
  Owner()->SetPosition(camera->Owner()->Position().xy());
  sprite->Size = camera->View().Size() * scale;
}

void DimBg::FadeToAlpha(float fromAlpha, float toAlpha, float secondsForFullFade) {
  // An earlier fade would otherwise keep writing to the same alpha.
  Engine::StopTweens(*this);
  sprite->Color.a = fromAlpha;
  if (fromAlpha == toAlpha) {
    // Without a change there is no tween, so the handler runs before FadeToAlpha returns.
    if (FinishedAction) FinishedAction();
    return;
  }
  // From 0 to 0.6 at 2 seconds per full fade takes 1.2 seconds.
  Engine::Animate<float>(this, fromAlpha, toAlpha, std::abs(toAlpha - fromAlpha) * secondsForFullFade,
                         [this](float alpha) { sprite->Color.a = alpha; })
      ->With(Engine::Ease::Linear)
      .Then([this] {
        if (auto finished = FinishedAction) finished();  // A copy, because the handler may replace FinishedAction.
      });
}

}  // namespace App::Vis
