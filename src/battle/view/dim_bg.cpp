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

void DimBg::Created() {
  sprite = Get<Engine::SpriteRenderer>();
  Ref<Engine::Camera> camera = MainCamera();
  if (!camera) return;
  Vector2 view = camera->View().Size() * 5;
  Owner()->SetLocalScale({view.x, view.y, 1});
}

void DimBg::Late() {
  if (Ref<Engine::Camera> camera = MainCamera()) Owner()->SetPosition(camera->Owner()->Position().xy());
}

void DimBg::FadeToAlpha(float from, float to, float secondsForAll) {
  Engine::StopTweens(*this);
  sprite->Color.a = from;
  if (from == to) return FinishedAction ? FinishedAction() : void();
  Engine::Animate<float>(this, from, to, std::abs(to - from) * secondsForAll,
                         [this](float alpha) { sprite->Color.a = alpha; })
      ->With(Engine::Ease::Linear)
      .Then([this] {
        if (auto finished = FinishedAction) finished();
      });
}

}  // namespace App::Vis
