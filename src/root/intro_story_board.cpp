/*
 * Plays the intro film on the first start and keeps the game from booting until it is over.
 * Created covers the screen, Started either runs Open or goes straight to Skip, and Close darkens
 * the cover, permits the boot and removes the film. The saved IntroShown value decides between the
 * two ways, and `covered` carries the opacity from the opening to the ending.
 */
#include "root/intro_story_board.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "framework/scene_objects.h"
#include "res/sound_manager.h"
#include "root/root.h"
#include "ui/ui_manager.h"

namespace App {

static constexpr auto IntroShown = "IntroShown";

static Engine::Settings& Saved() { return *Lib::Ui::UiManager::Current()->Context.DataSaver; }

void IntroStoryBoard::Created() {
  Cover(1);
  IntroGo->Owner()->SetActive(false);
  if (Ref<Root> root = Engine::World::Current().Get<Root>()) root->CanBoot(false);
}

void IntroStoryBoard::Started() {
  // The cover is still at 1 here, so later starts never show the film, only the wait of Close.
  if (Saved().GetInt(IntroShown) == 1) return Skip();
  Lib::Snd::SoundManager::Current()->LoadSoundDef();
  IntroGo->OnEventWithString = [](const std::string& sound) { Lib::Snd::SoundManager::Current()->PlaySfx(sound); };
  IntroGo->OnAnimEnd = [this] { Skip(); };
  opening = Engine::Run(this, Open());
}

void IntroStoryBoard::Frame() {
  if (Engine::Input.WasReleased()) OnClick();
}

void IntroStoryBoard::OnClick() {
  constexpr double quick = 0.3;
  if (!Engine::Device.IsSplashOver) return;
  // Compared before the time is overwritten. Taps at 10.0 and 10.2 seconds skip the film, taps at
  // 10.0 and 10.4 don't, and -1 means there was no earlier tap.
  if (lastTimeClick >= 0 && Engine::Time.Now - lastTimeClick < quick) Skip();
  lastTimeClick = Engine::Time.Now;
}

void IntroStoryBoard::Cover(float alpha) {
  covered = alpha;
  Kelvar::SetAlpha(TransitionBgGo, alpha);
}

Engine::Routine IntroStoryBoard::Open() {
  while (!Engine::Device.IsSplashOver) co_await Engine::NextFrame();
  IntroGo->Owner()->SetActive(true);
  for (float t = 0; t < FadeInSeconds; t += Engine::Time.Step) {
    Cover(1 - t / FadeInSeconds);
    co_await Engine::NextFrame();
  }
  Cover(0);
}

void IntroStoryBoard::Skip() {
  if (isClosing) return;
  isClosing = true;
  // Otherwise Open would go on lightening the cover that Close darkens.
  opening.Stop();
  Engine::Run(this, Close());
}

// It never becomes lighter again. Then the game begins.
Engine::Routine IntroStoryBoard::Close() {
  co_await Engine::NextFrame();
  float before = covered;
  for (float t = 0; t < FadeOutSeconds; t += Engine::Time.Step) {
    // From a cover of 0.4 and with a fade of 0.3 seconds, the opacity stays at 0.4 for 0.12
    // seconds and rises only then.
    Cover(std::max(before, t / FadeOutSeconds));
    co_await Engine::NextFrame();
  }
  Cover(1);
  if (Ref<Root> root = Engine::World::Current().Get<Root>()) root->CanBoot(true);
  if (!Saved().HasKey(IntroShown)) Saved().Save(IntroShown, 1);
  IntroGo->Owner()->Destroy();
}

}  // namespace App
