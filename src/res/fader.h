#pragma once

#include "engine/canvas/image.h"

namespace Lib::Ui {

// Fades in an image, for example when its sprite has been loaded, and then removes itself. If other code changes the
// image's alpha value in the meantime, fades to the new value.
class Fader final : public Engine::Component {
public:
  static void FadeIn(const Ref<Engine::Image>& image, float seconds);  // Replaces a fade that is still running.

  void Frame() override;
  void Disabled() override;

private:
  void SetProgress(float progress);

  Ref<Engine::Image> image;
  float duration = 0;
  float elapsed = 0;
  float originalAlpha = 1;
  float lastSavedAlpha = 1;  // Used to detect that other code has changed the alpha value.
};

}  // namespace Lib::Ui
