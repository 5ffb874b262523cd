/*
 * Shrinks the object or its children and tweens them back to full size.
 */
#include "ui/pop_in_animation.h"

#include "engine/core/tween.h"

namespace Lib::Ui {

void PopInAnimation::Enabled() {
  // Otherwise, tweens from an earlier showing would compete for the same scale.
  Engine::StopTweens(*this);
  std::vector<Ref<Engine::Object>> objects{Owner()};
  if (Stagger > 0) objects = Owner()->Children();
  float delay = Delay;
  for (const Ref<Engine::Object>& object : objects) {
    constexpr float startScale = 0.0001f;  // Too small to be seen during the delay.
    constexpr float duration = 0.28f;
    object->SetLocalScale(startScale);
    Engine::Animate(this, duration,
                    [object](float progress) {
                      if (object) object->SetLocalScale(Lerp(startScale, 1, progress));
                    })
        ->With(Engine::Ease::OutBack)
        .Delay(delay)
        .Unscaled();
    // With Delay 0.2 and Stagger 0.1, three children start after 0.2, 0.3 and 0.4 seconds.
    delay += Stagger;
  }
}

}  // namespace Lib::Ui
