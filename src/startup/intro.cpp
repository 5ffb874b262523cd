/*
 * Plays the opening animation beneath a cover that fades, and holds back the root's boot
 * meanwhile. Created blocks the boot, and the subclass's Open starts the animation and uncovers
 * it. The animation's end, a double tap and an earlier viewing all lead through Skip to Close,
 * which covers the screen, allows the boot and destroys the animation's object. An override of
 * Created must call the base version, which does the blocking.
 */
#include "startup/intro.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "framework/scene_objects.h"
#include "res/sound_manager.h"
#include "startup/root.h"
#include "ui/game.h"

namespace App {

static constexpr auto IntroShown = "IntroShown";

static Engine::Settings& GetSettings() { return *Game().DataSaver; }
static bool IsSplashOver() { return Engine::Device.IsSplashOver; }

// Common to both intros

void IntroSequence::Created() {
  // Stays inactive until StartAnimation has set the handlers, so that no sound or end event is
  // missed.
  IntroGo->Owner()->SetActive(false);
  // Delay the boot until the intro is over (see Close).
  if (Ref<Root> root = Engine::World::Current().Get<Root>()) root->CanBoot(false);
}

void IntroSequence::Frame() {
  if (Engine::Input.WasReleased()) OnClick();
}

void IntroSequence::OnClick() {
  if (IsSplashOver()) OnTap();
}

void IntroSequence::SkipByDoubleTap(double maxInterval) {
  // With an interval of 0.3, taps at 5.0 and 5.2 skip. Taps at 5.0 and 5.4 don't, but the second
  // one then counts as the first of a new pair. The initial -1 means that there was no tap yet.
  double previousTapTime = std::exchange(lastTapTime, Engine::Time.Now);
  if (previousTapTime >= 0 && Engine::Time.Now - previousTapTime < maxInterval) Skip();
}

bool IntroSequence::WasShown() { return GetSettings().GetInt(IntroShown) == 1; }

void IntroSequence::PlayIntroAnimation() {
  // Skipping still goes through Close, which is what lets the game boot.
  if (WasShown()) Skip();
  else openingCoroutine = Engine::Run(this, Open());
}

void IntroSequence::StartAnimation() {
  Lib::Snd::SoundManager::Current()->LoadSoundDef();
  IntroGo->OnEventWithString = [](const std::string& sound) { Lib::Snd::SoundManager::Current()->PlaySfx(sound); };
  IntroGo->OnAnimEnd = [this] { Skip(); };
  IntroGo->Owner()->SetActive(true);
}

void IntroSequence::SetCoverAlpha(float alpha) {
  coverAlpha = alpha;
  Kelvar::SetAlpha(TransitionBgGo, alpha);
}

// Doesn't stop a fade that is still running, so await the previous one first, as Intro::Open does.
const Engine::CoroutineHandle& IntroSequence::StartFade(float startAlpha, float endAlpha, float duration) {
  fadingCoroutine = Engine::Run(this, FadeCover(startAlpha, endAlpha, duration));
  return fadingCoroutine;
}

Engine::Coroutine IntroSequence::FadeCover(float startAlpha, float endAlpha, float duration) {
  for (float elapsed = 0; elapsed < duration; elapsed += Engine::Time.Step) {
    SetCoverAlpha(Lerp(startAlpha, endAlpha, elapsed / duration));
    co_await Engine::NextFrame();
  }
  // The loop stops short of the exact end value. With a duration of 0 it doesn't run at all, which
  // also avoids the division.
  SetCoverAlpha(endAlpha);
}

void IntroSequence::Skip() {
  if (std::exchange(isClosing, true)) return;
  // Otherwise, a running fade and Close would both set the cover's opacity.
  openingCoroutine.Stop();
  fadingCoroutine.Stop();
  Engine::Run(this, Close());
}

// Fades out, usually from the cover's current opacity, so that the screen doesn't get brighter again. Then lets the
// game boot. On the first launch, also starts the music, because new players have a lot to read and choose.
Engine::Coroutine IntroSequence::Close() {
  co_await Engine::NextFrame();
  // With an opacity of 0.5 and 0.3 seconds, this starts at 0.15 and fades for the remaining 0.15.
  // At an opacity of 1 there is no fade.
  for (float elapsed = AlphaBeforeClose() * FadeOutSeconds; elapsed < FadeOutSeconds; elapsed += Engine::Time.Step) {
    SetCoverAlpha(elapsed / FadeOutSeconds);
    co_await Engine::NextFrame();
  }
  SetCoverAlpha(1);
  if (Ref<Root> root = Engine::World::Current().Get<Root>()) root->CanBoot(true);
  // Saved only at the end, so an intro that was interrupted by quitting plays again.
  if (!GetSettings().HasKey(IntroShown)) {
    Lib::Snd::SoundManager::Current()->PlayMusic("MenuMusic");
    GetSettings().Save(IntroShown, 1);
  }
  IntroGo->Owner()->Destroy();
}

// Intro without a logo

void IntroStoryBoard::Created() {
  IntroSequence::Created();
  SetupCameraSize();
  SetCoverAlpha(1);
}

// Makes sure that the whole animation (1136 x 640 points) is visible at any aspect ratio.
void IntroStoryBoard::SetupCameraSize() {
  constexpr float halfHeight = 3.2f, designedAspect = 1.775f;
  float relativeAspect = Engine::Screen.Aspect() / designedAspect;  // Greater than 1 on a wider screen.
  // The factor is at least 1, so the size never drops below 3.2. On a 4:3 screen it is 1.775 /
  // 1.333 = 1.33, which gives about 4.26.
  Cam->Size = halfHeight * std::max(relativeAspect, 1 / relativeAspect);
}

Engine::Coroutine IntroStoryBoard::Open() {
  co_await Engine::Until(IsSplashOver);
  StartAnimation();
  StartFade(1, 0, FadeInSeconds);
}

// Intro with a logo

void Intro::Created() {
  IntroSequence::Created();
  SetCoverAlpha(0);
}

void Intro::Started() { logoCoroutine = Engine::Run(this, ShowLogo()); }

Engine::Coroutine Intro::ShowLogo() {
  constexpr float maxSplashWait = 4, logoDuration = 3;
  // Stops waiting for the splash screen after 4 seconds; the logo's 3 seconds follow in either
  // case.
  for (float elapsed = 0; elapsed < maxSplashWait && !IsSplashOver(); elapsed += Engine::Time.Step)
    co_await Engine::NextFrame();
  co_await Engine::Seconds(logoDuration);
  EndLogo();
}

void Intro::EndLogo() {
  isLogoOver = true;
  PlayIntroAnimation();
}

Engine::Coroutine Intro::Open() {
  co_await StartFade(0, 1, FadeOutSeconds);
  Logo->SetActive(false);
  StartAnimation();
  co_await Engine::NextFrame();
  StartFade(1, 0, FadeInSeconds);
}

void Intro::OnTap() {
  constexpr double maxInterval = 0.5;
  // The tap that ends the logo isn't recorded, so skipping the animation takes two more.
  if (isLogoOver) return SkipByDoubleTap(maxInterval);
  logoCoroutine.Stop();
  EndLogo();
}

}  // namespace App
