#pragma once

#include "engine/core/coroutine.h"
#include "engine/draw/camera.h"
#include "framework/animation_help.h"

namespace App {

// The little film before the very first start. Nothing else begins until it is over, or two quick taps have ended it.
// Later starts only fade.
class IntroSequence : public Engine::Component {
public:
  float FadeInSeconds = 0.4f;
  float FadeOutSeconds = 0.3f;
  RequiredRef<AnimationHelpController> IntroGo;  // The film. It tells which sounds it wants, and when it is over.
  RequiredRef<Engine::Object> TransitionBgGo;    // Lies over it.
  FIELDS(FadeInSeconds, FadeOutSeconds, IntroGo, TransitionBgGo)

  void OnClick();

  void Created() override;
  void Frame() override;

protected:
  void StartAnimation();
  void SetCoverAlpha(float alpha);
  const Engine::CoroutineHandle& Fade(float from, float to, float seconds);

  virtual Engine::Coroutine Open() = 0;  // Ends with a film that is seen.
  void PlayIntroAnimation();             // Who knows it already doesn't see it again.
  virtual void Tap() = 0;
  void SkipByDoubleTap(double quick);  // When the last tap was less than so many seconds ago.
  virtual float AlphaBeforeClose() const { return covered; }

private:
  static bool WasShown();
  void Skip();  // Only the first one counts.
  Engine::Coroutine FadeCover(float from, float to, float seconds);
  Engine::Coroutine Close();

  Engine::CoroutineHandle opening, fading;
  bool isClosing = false;
  float covered = 1;
  double lastTimeClick = -1;
};

// The film comes at once.
class IntroStoryBoard final : public IntroSequence {
public:
  RequiredRef<Engine::Camera> Cam;  // Fits the film to the screen.
  FIELDS_WITH_BASE(IntroSequence, Cam)

  void SetupCameraSize();
  void Created() override;
  void Started() override { PlayIntroAnimation(); }

private:
  Engine::Coroutine Open() override;
  void Tap() override { SkipByDoubleTap(0.3); }
};

// The makers' sign comes first, each time. A tap skips it.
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
  void Tap() override;
  float AlphaBeforeClose() const override { return 0; }

  Engine::CoroutineHandle logo;
  bool isLogoOver = false;
};

}  // namespace App
