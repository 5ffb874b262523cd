#include "res/fader.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/object.h"

namespace Lib::Ui {

void Fader::FadeIn(const Ref<Engine::Image>& image, float seconds) {
  if (Ref<Fader> old = image->Get<Fader>()) old->DestroyNow();
  if (!image->Owner()->IsActive()) return;
  Ref<Fader> fader = image->Owner()->Add<Fader>();
  fader->image = image;
  fader->duration = seconds;
  fader->originalAlpha = fader->lastSavedAlpha = image->Color.a;
  fader->Show(0);
}

void Fader::Frame() {
  passed += Engine::Time.UnscaledStep;
  Show(std::min(passed / duration, 1.f));
  if (passed >= duration) Destroy();
}

void Fader::Disabled() {
  Show(1);
  Destroy();
}

void Fader::Show(float progress) {
  if (!image) return;
  if (image->Color.a != lastSavedAlpha) originalAlpha = image->Color.a;
  lastSavedAlpha = image->Color.a = progress * originalAlpha;
}

}  // namespace Lib::Ui
