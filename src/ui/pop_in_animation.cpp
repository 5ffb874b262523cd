#include "ui/pop_in_animation.h"

#include "engine/core/tween.h"

namespace Lib::Ui {

void PopInAnimation::Enabled() {
  Engine::StopTweens(*this);
  std::vector<Ref<Engine::Object>> objects{Owner()};
  if (Stagger > 0) objects = Owner()->Children();
  float delay = Delay;
  for (const Ref<Engine::Object>& object : objects) {
    constexpr float hidden = 0.01f, seconds = 0.28f;
    object->SetLocalScale(hidden);
    Engine::Animate(this, seconds,
                    [object](float t) {
                      if (object) object->SetLocalScale(Lerp(hidden, 1, t));
                    })
        ->With(Engine::Ease::OutBack)
        .Delay(delay)
        .Unscaled();
    delay += Stagger;
  }
}

}  // namespace Lib::Ui
