#include "ui_common/small_widgets.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/draw/sprite_renderer.h"
#include "res/sound_manager.h"

namespace App::Ui {

void SwitchController::Created() {
  if (!BtnSwitch) BtnSwitch = Get<Lib::Ui::Comp::CButton>();
  if (BtnSwitch) BtnSwitch->Clicked.Add<&SwitchController::Switch>(this);
  ImgTick->SetActive(on);
}

void SwitchController::Init(SwitchType newType, bool isOn) {
  type = newType;
  on = isOn;
  ImgTick->SetActive(on);
}

void SwitchController::Switch() {
  Init(type, !on);
  Switched(*this);  // Before the sound, because this may be the switch for sounds.
  Lib::Snd::SoundManager::Current()->PlaySfx(on ? "ButtonOn" : "ButtonOff");
}

void EnergyBarController::Frame() {
  if (!Params.Value) return;
  LblActualEnergy->SetText(std::to_string(int(Params.Value())));
  LblMaxEnergy->SetText(std::to_string(Params.MaxValue));
}

void TouchBlocker::Created() {
  blocker = Engine::Object::New("TouchBlocker", Owner());
  blocker->Add<Engine::Rectangle>()->SetSize({3000, 3000});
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

static Engine::Coroutine Fade(Ref<Engine::Object> figure, bool toWhite, float seconds) {
  for (double start = Engine::Time.Now; figure; co_await Engine::NextFrame()) {
    float progress = seconds > 0 ? std::min(1.0f, float(Engine::Time.Now - start) / seconds) : 1;
    Whiten(*figure, toWhite ? progress : 1 - progress);
    if (progress == 1) break;
  }
}

Engine::Coroutine VisualFadeEffect::Run(Ref<Engine::Object> from, Ref<Engine::Object> to, float toWhite, float toNormal,
                                        std::function<void()> onWhite) {
  co_await Fade(from, true, toWhite);
  if (onWhite) onWhite();
  co_await Fade(to, false, toNormal);
}

}  // namespace App::Ui
