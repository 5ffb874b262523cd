/*
 * Shrinks the object, or its children if Each is positive, and tweens them to full size one after
 * another.
 */
#include "ui/pops_in.h"

#include "engine/core/tween.h"

namespace Lib::Ui {

void PopsIn::Enabled() {
  Engine::StopTweens(*this);
  std::vector<Ref<Engine::Object>> objects{Owner()};
  if (Each > 0) objects = Owner()->Children();
  float delay = Delay;
  for (const Ref<Engine::Object>& object : objects) {
    constexpr float hidden = 0.01f, seconds = 0.28f;
    object->SetLocalScale(hidden);
    Engine::Animate(this, seconds,
                    [object](float t) {
                      // The object may be destroyed while its tween waits or runs.
                      if (object) object->SetLocalScale(Lerp(hidden, 1, t));
                    })
        ->With(Engine::Ease::OutBack)
        .After(delay)
        .Unscaled();
    delay += Each;
  }
}

}  // namespace Lib::Ui
