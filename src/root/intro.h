#pragma once

#include "engine/core/routine.h"
#include "engine/draw/camera.h"
#include "framework/animation_help.h"

namespace App {

// The little film before the very first start. Nothing else begins until it is over, or two quick taps have ended it.
// Later starts only fade.
class IntroFilm : public Engine::Component {
public:
  float FadeInSeconds = 0.4f;
  float FadeOutSeconds = 0.3f;
  Must<AnimationHelpController> IntroGo;  // The film. It tells which sounds it wants, and when it is over.
  Must<Engine::Object> TransitionBgGo;    // Lies over it.
  FIELDS(FadeInSeconds, FadeOutSeconds, IntroGo, TransitionBgGo)

  void OnClick();

  void Created() override;
  void Frame() override;

protected:
  void ShowFilm();
  void Cover(float alpha);
  const Engine::RoutineHandle& Fade(float from, float to, float seconds);

  virtual Engine::Routine Open() = 0;  // Ends with a film that is seen.
  void PlayIntroAnimation();           // Who knows it already doesn't see it again.
  virtual void Tap() = 0;
  void SkipByDoubleTap(double quick);  // When the last tap was less than so many seconds ago.
  virtual float CoveredBeforeEnd() const { return covered; }

private:
  static bool WasShown();
  void Skip();  // Only the first one counts.
  Engine::Routine FadeCover(float from, float to, float seconds);
  Engine::Routine Close();

  Engine::RoutineHandle opening, fading;
  bool isClosing = false;
  float covered = 1;
  double lastTimeClick = -1;
};

// The film comes at once.
class IntroStoryBoard final : public IntroFilm {
public:
  Must<Engine::Camera> Cam;  // Fits the film to the screen.
  FIELDS_AFTER(IntroFilm, Cam)

  void SetupCameraSize();
  void Created() override;
  void Started() override { PlayIntroAnimation(); }

private:
  Engine::Routine Open() override;
  void Tap() override { SkipByDoubleTap(0.3); }
};

// The makers' sign comes first, each time. A tap skips it.
class Intro final : public IntroFilm {
public:
  Must<Engine::Object> Logo;
  FIELDS_AFTER(IntroFilm, Logo)

  void Created() override;
  void Started() override;

private:
  Engine::Routine ShowLogo();
  void EndLogo();
  Engine::Routine Open() override;
  void Tap() override;
  float CoveredBeforeEnd() const override { return 0; }

  Engine::RoutineHandle logo;
  bool isLogoOver = false;
};

}  // namespace App
