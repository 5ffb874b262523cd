#pragma once

#include <functional>
#include <string>

#include "engine/core/animator.h"

// Forwards events from its object's animator to callbacks, one for each kind of event.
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

// Starts an animation at a random offset and varies its speed, so that objects with the same animation don't move in
// sync.
class AnimationRandomizer final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Randomized;  // The object with the animator or clip player.
  float Interval = 1;                      // Seconds between speed changes.
  float SpeedUp = 1;
  float Variation = 0;  // At 0, the speed is always SpeedUp. At 1, it is random, from 0 to 1.
  FIELDS(Randomized, Interval, SpeedUp, Variation)

  float GetSpeed() const;  // Returns a new random speed on each call.
  void SetAnimationSpeed(float speed);
  void PlayFromPosition(float normalizedTime);

  void Started() override;
  void Frame() override;

private:
  float elapsedTime = 0;
};
