#pragma once

#include <functional>
#include <string>

#include "engine/core/animator.h"

// Passes on what the clips of the animator beside it say, to the one screen that waits for it.
class AnimationHelpController final : public Engine::Component {
public:
  std::function<void()> OnAnimEnd;
  std::function<void(int index)> OnEventWithIndex;
  std::function<void(const std::string& text)> OnEventWithString;
  CALLABLE(OnAnimationEnd, OnAnimationEvent, OnAnimationStringEvent)

  void OnAnimationEnd();
  void OnAnimationEvent(int index);
  void OnAnimationStringEvent(const std::string& text);
};

// Lets many objects with the same animation each move in their own time: it begins anywhere, and its speed changes.
class AnimationRandomizer final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Randomized;  // Has an animator or a clip player.
  float Interval = 1;                      // Seconds from one speed to the next.
  float SpeedUp = 1;
  float Variation = 0;  // 0 is always SpeedUp, 1 anything up to 1.
  FIELDS(Randomized, Interval, SpeedUp, Variation)

  float GetSpeed() const;  // A new one with every call.
  void SetAnimationSpeed(float speed);
  void PlayFromPosition(float normalizedTime);

  void Started() override;
  void Frame() override;

private:
  float elapsedTime = 0;
};
