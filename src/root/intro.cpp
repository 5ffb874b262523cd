/*
 * Plays the intro film behind a cover whose opacity hides each change, and holds back the game's
 * boot meanwhile. The base class owns the fades, the double tap and the end; the two derived
 * classes decide what comes before the film and how it opens. Whether the film ends, is skipped or
 * was seen on an earlier start, control goes through Skip to Close, which lets the boot go on.
 */
#include "root/intro.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "framework/scene_objects.h"
#include "res/sound_manager.h"
#include "root/root.h"
#include "ui/game.h"

namespace App {

static constexpr auto IntroShown = "IntroShown";

static Engine::Settings& Saved() { return *Game().DataSaver; }
static bool IsSplashOver() { return Engine::Device.IsSplashOver; }

// What both do.

void IntroFilm::Created() {
  IntroGo->Owner()->SetActive(false);
  // Close gives this permission back, so a path that never reaches Skip would leave the game
  // waiting.
  if (Ref<Root> root = Engine::World::Current().Get<Root>()) root->CanBoot(false);
}

void IntroFilm::Frame() {
  if (Engine::Input.WasReleased()) OnClick();
}

void IntroFilm::OnClick() {
  if (IsSplashOver()) Tap();
}

void IntroFilm::SkipByDoubleTap(double quick) {
  // The new time is stored even if the tap was too slow, so it can be the first of the next pair.
  // The initial -1 keeps a single tap from skipping.
  double before = std::exchange(lastTimeClick, Engine::Time.Now);
  if (before >= 0 && Engine::Time.Now - before < quick) Skip();
}

bool IntroFilm::WasShown() { return Saved().GetInt(IntroShown) == 1; }

void IntroFilm::PlayIntroAnimation() {
  if (WasShown()) Skip();
  else opening = Engine::Run(this, Open());
}

void IntroFilm::ShowFilm() {
  Lib::Snd::SoundManager::Current()->LoadSoundDef();
  IntroGo->OnEventWithString = [](const std::string& sound) { Lib::Snd::SoundManager::Current()->PlaySfx(sound); };
  IntroGo->OnAnimEnd = [this] { Skip(); };
  IntroGo->Owner()->SetActive(true);
}

void IntroFilm::Cover(float alpha) {
  covered = alpha;
  Kelvar::SetAlpha(TransitionBgGo, alpha);
}

const Engine::RoutineHandle& IntroFilm::Fade(float from, float to, float seconds) {
  return fading = Engine::Run(this, FadeCover(from, to, seconds));
}

Engine::Routine IntroFilm::FadeCover(float from, float to, float seconds) {
  for (float t = 0; t < seconds; t += Engine::Time.Step) {
    Cover(Lerp(from, to, t / seconds));
    co_await Engine::NextFrame();
  }
  Cover(to);
}

void IntroFilm::Skip() {
  // The film's end and taps can both lead here, and a second Close would run the ending twice.
  if (std::exchange(isClosing, true)) return;
  // Both routines have to stop first, or they could still show the film or lighten the cover while
  // Close darkens it.
  opening.Stop();
  fading.Stop();
  Engine::Run(this, Close());
}

// It never becomes lighter again. Then the game begins, the first time with music: who is new has much to read and to
// choose.
Engine::Routine IntroFilm::Close() {
  co_await Engine::NextFrame();
  // Starts at the point of the fade that matches the present cover. If CoveredBeforeEnd gives 0.5
  // and the fade lasts 0.3 seconds, `t` begins at 0.15; at 1 the loop is passed over.
  for (float t = CoveredBeforeEnd() * FadeOutSeconds; t < FadeOutSeconds; t += Engine::Time.Step) {
    Cover(t / FadeOutSeconds);
    co_await Engine::NextFrame();
  }
  Cover(1);
  if (Ref<Root> root = Engine::World::Current().Get<Root>()) root->CanBoot(true);
  if (!Saved().HasKey(IntroShown)) {
    Lib::Snd::SoundManager::Current()->PlayMusic("MenuMusic");
    Saved().Save(IntroShown, 1);
  }
  IntroGo->Owner()->Destroy();
}

// Without a logo.

void IntroStoryBoard::Created() {
  IntroFilm::Created();
  SetupCameraSize();
  Cover(1);
}

// As much as is needed of the film's 1136 x 640 points is seen, whatever shape the screen has.
void IntroStoryBoard::SetupCameraSize() {
  constexpr float halfHeight = 3.2f, shape = 1.775f;
  float wider = Engine::Screen.Aspect() / shape;
  // The larger ratio is at least 1, so the size never falls below 3.2. An aspect of 1.5 gives
  // about 3.79, and an aspect of 2 gives about 3.61.
  Cam->Size = halfHeight * std::max(wider, 1 / wider);
}

Engine::Routine IntroStoryBoard::Open() {
  co_await Engine::Until(IsSplashOver);
  ShowFilm();
  // Not awaited: the fade goes on in its own routine, which Skip reaches through `fading`.
  Fade(1, 0, FadeInSeconds);
}

// With one.

void Intro::Created() {
  IntroFilm::Created();
  Cover(0);
}

void Intro::Started() { logo = Engine::Run(this, ShowLogo()); }

Engine::Routine Intro::ShowLogo() {
  constexpr float patience = 4, time = 3;
  // Waits at most 4 seconds for the splash screen, then shows the logo for 3 more either way.
  for (float t = 0; t < patience && !IsSplashOver(); t += Engine::Time.Step) co_await Engine::NextFrame();
  co_await Engine::Seconds(time);
  EndLogo();
}

void Intro::EndLogo() {
  isLogoOver = true;
  PlayIntroAnimation();
}

Engine::Routine Intro::Open() {
  // The logo is fully covered before it is exchanged for the film.
  co_await Fade(0, 1, FadeOutSeconds);
  Logo->SetActive(false);
  ShowFilm();
  co_await Engine::NextFrame();
  Fade(1, 0, FadeInSeconds);
}

void Intro::Tap() {
  constexpr double quick = 0.5;
  if (isLogoOver) return SkipByDoubleTap(quick);
  // Without this, the routine would call EndLogo a second time. The tap that ends the logo isn't
  // stored, so skipping the film still takes two more.
  logo.Stop();
  EndLogo();
}

}  // namespace App
