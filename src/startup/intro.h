#pragma once

#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "framework/animation_help.h"

namespace App {

// Base class of the intros. Plays an animation, but only on the very first launch. The game doesn't boot until the
// animation has ended or the player has skipped it with a double tap.
class IntroSequence : public Engine::Component {
public:
  float FadeInSeconds = 0.4f;
  float FadeOutSeconds = 0.3f;
  RequiredRef<AnimationHelpController> IntroGo;  // The animation. Reports when to play a sound, and when it has ended.
  RequiredRef<Engine::Object> TransitionBgGo;    // Covers the animation while it fades in and out.
  FIELDS(FadeInSeconds, FadeOutSeconds, IntroGo, TransitionBgGo)

  void OnClick();

  void Created() override;
  void Frame() override;

protected:
  void StartAnimation();
  void SetCoverAlpha(float alpha);
  const Engine::CoroutineHandle& StartFade(float startAlpha, float endAlpha, float duration);

  virtual Engine::Coroutine Open() = 0;  // Starts the animation and uncovers it.
  void PlayIntroAnimation();             // Plays the animation, or skips it if the player has already seen it.
  virtual void OnTap() = 0;
  // Skips the animation if the previous tap was less than `maxInterval` seconds ago.
  void SkipByDoubleTap(double maxInterval);
  virtual float AlphaBeforeClose() const { return coverAlpha; }

private:
  static bool WasShown();
  void Skip();  // Skips the animation. Only the first call has an effect.
  Engine::Coroutine FadeCover(float startAlpha, float endAlpha, float duration);
  Engine::Coroutine Close();

  Engine::CoroutineHandle openingCoroutine, fadingCoroutine;
  bool isClosing = false;
  float coverAlpha = 1;
  double lastTapTime = -1;
};

// An intro that consists only of the animation. Used by the "Intro" scene.
class IntroStoryBoard final : public IntroSequence {
public:
  RequiredRef<Engine::Camera> Cam;  // Adjusted so that the animation fits on the screen.
  FIELDS_WITH_BASE(IntroSequence, Cam)

  void SetupCameraSize();
  void Created() override;
  void Started() override { PlayIntroAnimation(); }

private:
  Engine::Coroutine Open() override;
  void OnTap() override { SkipByDoubleTap(0.3); }
};

// An intro that shows the developer's logo before the animation. The logo appears on every launch and can be skipped
// with a tap. Currently not used by any scene.
class Intro final : public IntroSequence {
public:
  RequiredRef<Engine::Object> Logo;
  FIELDS_WITH_BASE(IntroSequence, Logo)

  void Created() override;
  void Started() override;

private:
  Engine::Coroutine ShowLogo();
  void EndLogo();
  Engine::Coroutine Open() override;
  void OnTap() override;
  float AlphaBeforeClose() const override { return 0; }

  Engine::CoroutineHandle logoCoroutine;
  bool isLogoOver = false;
};

}  // namespace App
