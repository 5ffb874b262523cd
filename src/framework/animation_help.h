#pragma once

#include <functional>
#include <string>

#include "engine/core/animator.h"

// Passes on the events of its object's animator. Each kind of event has a single handler.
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

// Plays an animation with a random start and a changing speed, so that objects with the same animation don't move in
// step.
class AnimationRandomizer final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Randomized;  // The object with the animator or clip player.
  float Interval = 1;                      // Seconds until the speed changes.
  float SpeedUp = 1;
  float Variation = 0;  // 0 always uses SpeedUp, 1 a random speed from 0 to 1.
  FIELDS(Randomized, Interval, SpeedUp, Variation)

  float GetSpeed() const;  // Returns a new random speed with each call.
  void SetAnimationSpeed(float speed);
  void PlayFromPosition(float normalizedTime);

  void Started() override;
  void Frame() override;

private:
  float elapsedTime = 0;
};
