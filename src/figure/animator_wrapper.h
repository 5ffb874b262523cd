#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/animator.h"

namespace App::Vis {

// Lets a JSON template replace animator triggers depending on the current state. For example, a body that is told to
// stand still during an attack can finish the attack first.
class AnimationTriggerModifier final : public Engine::Component {
public:
  struct TriggerConfiguration {
    // If the animator is in SourceState, ModifiedTrigger is set instead of TriggerName.
    std::string SourceState;
    std::string TriggerName;
    std::string ModifiedTrigger;
    FIELDS(SourceState, TriggerName, ModifiedTrigger)
  };
  std::vector<TriggerConfiguration> Triggers;
  FIELDS(Triggers)

  // Returns `trigger` unchanged if no entry in `Triggers` applies.
  std::string_view GetModifiedTrigger(std::string_view trigger, std::string_view state) const;
};

// Controls a body's animator. Does nothing if the body isn't animated.
class AnimatorWrapper {
public:
  AnimatorWrapper() = default;
  explicit AnimatorWrapper(Ref<Engine::Animator> animator) : animator(animator) {}

  bool HasAnimator() const { return bool(animator); }
  bool IsEnabled() const { return animator && animator->IsEnabled(); }
  void SetEnabled(bool enabled);
  float GetSpeed() const { return animator ? animator->Speed : 0; }
  void SetSpeed(float speed);
  void SetTrigger(std::string_view trigger);
  bool HasTrigger(std::string_view trigger) const;
  void SetFloat(std::string_view name, float value);
  std::string_view State() const;

private:
  Ref<Engine::Animator> animator;
};

}  // namespace App::Vis
