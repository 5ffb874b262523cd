#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/animator.h"

namespace App::Vis {

// Lets one template answer to the same order in its own way: told to stand still in the middle of a blow, it may finish
// that first.
class AnimationTriggerModifier final : public Engine::Component {
public:
  struct TriggerConfiguration {
    std::string SourceState;      // While it is in this one,
    std::string TriggerName;      // this trigger
    std::string ModifiedTrigger;  // becomes that one.
    FIELDS(SourceState, TriggerName, ModifiedTrigger)
  };
  std::vector<TriggerConfiguration> Triggers;
  FIELDS(Triggers)

  std::string_view GetModifiedTrigger(std::string_view trigger, std::string_view state) const;  // Mostly the same.
};

// A body's hold on its animator. Some bodies have none: they stand still, and nothing here does anything.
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
