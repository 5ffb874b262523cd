#pragma once

#include "engine/core/routine.h"
#include "framework/animation_help.h"

namespace App {

// The little film before the very first start. Nothing else begins until it is over, or two quick taps have ended it. Later
// starts only fade.
class IntroStoryBoard final : public Engine::Component {
public:
  float FadeInSeconds = 0.4f;
  float FadeOutSeconds = 0.3f;
  Ref<AnimationHelpController> IntroGo;  // The film. It tells which sounds it wants, and when it is over.
  Ref<Engine::Object> TransitionBgGo;    // Lies over it.
  FIELDS(FadeInSeconds, FadeOutSeconds, Required(IntroGo), Required(TransitionBgGo))

  void OnClick();

  void Created() override;
  void Started() override;
  void Frame() override;

private:
  Engine::Routine Open();
  Engine::Routine Close();
  void Skip();
  void Cover(float alpha);

  float covered = 1;
  double lastTimeClick = -1;
  bool isClosing = false;
  Engine::RoutineHandle opening;
};

}  // namespace App
