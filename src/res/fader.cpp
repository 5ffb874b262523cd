#include "res/fader.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/object.h"

namespace Lib::Ui {

void Fader::FadeIn(const Ref<Engine::Image>& image, float seconds) {
  // Destroying the previous fader also restores the image's original alpha value, which is read below.
  if (Ref<Fader> previousFader = image->Get<Fader>()) previousFader->DestroyNow();
  if (!image->Owner()->IsActive()) return;
  Ref<Fader> fader = image->Owner()->Add<Fader>();
  fader->image = image;
  fader->duration = seconds;
  fader->originalAlpha = fader->lastSavedAlpha = image->Color.a;
  fader->SetProgress(0);
}

void Fader::Frame() {
  elapsed += Engine::Time.UnscaledStep;
  SetProgress(std::min(elapsed / duration, 1.f));
  if (elapsed >= duration) Destroy();
}

void Fader::Disabled() {
  SetProgress(1);
  Destroy();
}

void Fader::SetProgress(float progress) {
  if (!image) return;
  // If other code has changed the alpha value in the meantime, fade to the new one.
  if (image->Color.a != lastSavedAlpha) originalAlpha = image->Color.a;
  lastSavedAlpha = image->Color.a = progress * originalAlpha;
}

}  // namespace Lib::Ui
