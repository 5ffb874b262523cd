#pragma once

#include "engine/canvas/image.h"

namespace Lib::Ui {

// Lets an image appear softly once its picture has come, and takes itself off then. Who changes the image's opacity
// meanwhile is obeyed.
class Fader final : public Engine::Component {
public:
  static void FadeIn(const Ref<Engine::Image>& image, float seconds);  // Ends one that is still under way.

  void Frame() override;
  void Disabled() override;

private:
  void Show(float part);

  Ref<Engine::Image> image;
  float duration = 0;
  float passed = 0;
  float originalAlpha = 1;
  float lastSavedAlpha = 1;
};

}  // namespace Lib::Ui
