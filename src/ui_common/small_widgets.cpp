/*
 * Implements small components that the engine drives through Created, Frame and Destroyed, plus a
 * coroutine that turns one figure into another. The switch keeps its state and its tick image in
 * step through Init, which Switch also uses. The energy bar pulls its numbers from a callback, and
 * the touch blocker creates a helper object and destroys it itself.
 */
#include "ui_common/small_widgets.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/draw/sprite_renderer.h"
#include "res/sound_manager.h"

namespace App::Ui {

void SwitchController::Created() {
  if (!BtnSwitch) BtnSwitch = Get<Lib::Ui::Comp::CButton>();
  if (BtnSwitch) BtnSwitch->Clicked.Add<&SwitchController::Switch>(this);
  ImgTick->SetActive(isOn);
}

void SwitchController::Init(SwitchType newType, bool newState) {
  type = newType;
  isOn = newState;
  ImgTick->SetActive(isOn);
}

void SwitchController::Switch() {
  // Going through Init updates the state and the tick first, so a listener that calls On gets the
  // new value.
  Init(type, !isOn);
  Switched(*this);  // Notify listeners before playing the sound, because this may be the sound switch.
  Lib::Snd::SoundManager::Current()->PlaySfx(isOn ? "ButtonOn" : "ButtonOff");
}

void EnergyBarController::Frame() {
  if (!Params.Value) return;
  LblActualEnergy->SetText(std::to_string(int(Params.Value())));
  LblMaxEnergy->SetText(std::to_string(Params.MaxValue));
}

void TouchBlocker::Created() {
  blocker = Engine::Object::New("TouchBlocker", Owner());
  blocker->Add<Engine::Rectangle>()->SetSize({3000, 3000});  // Also covers the area around the object.
  blocker->Add<Engine::Image>()->Color = {0, 0, 0, 0};
}

void TouchBlocker::Destroyed() {
  if (blocker) blocker->Destroy();
}

static void Whiten(const Engine::Object& figure, float amount) {
  for (const auto& sprite : figure.FindAllInChildren<Engine::SpriteRenderer>(Engine::Include::Inactive)) {
    sprite->OwnMaterial().SetFloat("_BrightnessAdditive", amount);
  }
}

static Engine::Coroutine Fade(Ref<Engine::Object> figure, bool toWhite, float duration) {
  for (double start = Engine::Time.Now; figure; co_await Engine::NextFrame()) {
    // A duration of 0 or less counts as finished at once, which avoids a division by zero. After
    // 0.5 of 2 seconds, progress is 0.25.
    float progress = duration > 0 ? std::min(1.0f, float(Engine::Time.Now - start) / duration) : 1;
    Whiten(*figure, toWhite ? progress : 1 - progress);
    // The exact comparison works because std::min returns precisely 1 at the end, after Whiten has
    // applied the final value.
    if (progress == 1) break;
  }
}

Engine::Coroutine VisualFadeEffect::Run(Ref<Engine::Object> oldFigure, Ref<Engine::Object> newFigure, float toWhite,
                                        float toNormal, std::function<void()> onWhite) {
  co_await Fade(oldFigure, true, toWhite);
  if (onWhite) onWhite();
  co_await Fade(newFigure, false, toNormal);
}

}  // namespace App::Ui
