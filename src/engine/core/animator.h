#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "engine/core/animation.h"
#include "engine/core/object.h"
#include "engine/core/pose.h"

namespace Engine {

// What moves with the frame: it is brought on before all Frame hooks.
class AnimatorBase : public Component {
public:
  void Enabled() override;
  void Disabled() override;

protected:
  friend class AnimatorList;
  virtual void Advance(float seconds) = 0;  // With its clip events.
  virtual void ApplyFirstPose() = 0;        // Was activated late in the frame: a pose, but no events yet.

  // Calls the operation on the object's components that has this name. Whether it is still the same clip after that
  // is for the caller to see.
  void Send(const ClipEvent& event);

private:
  int animationSlot = -1;
};

// All that move, in the order of their creation.
class AnimatorList {
public:
  void Run();
  void ShowNew();

private:
  friend class AnimatorBase;
  std::vector<AnimatorBase*> all;  // With gaps.
  size_t shown = 0;                // Those behind are new.
  bool isCompact = true;
};

struct StateInfo {
  std::string_view Name;
  float Length = 0;
  float NormalizedTime = 0;  // Goes on beyond 1, also when the clip holds its last picture or loops.
  bool IsLooping = false;
};

// Reports that an animator came into a state or left it, under the state's logical name.
class StateRelay : public Tracked {
public:
  std::string Name;
  Event<StateRelay&, const StateInfo&> Entered;
  Event<StateRelay&, const StateInfo&> Left;
};

// Plays an Animation's states and goes between them by triggers.
class Animator final : public AnimatorBase {
public:
  RequiredRef<Engine::Animation> Animation;
  float Speed = 1;  // 0 holds the pose.
  FIELDS(Animation, Speed)

  // A trigger waits while the animator is off. One that the animation doesn't know is logged and forgotten.
  void Trigger(std::string_view name);
  void ClearTrigger(std::string_view name);
  void SetFloat(std::string_view name, float value);
  float GetFloat(std::string_view name) const;
  void Play(std::string_view state, float normalizedTime = 0);  // With its pose at once.
  void Rebind();  // Back to the entry state, and the parts are searched anew.

  StateInfo State() const;
  bool IsInState(std::string_view state) const { return State().Name == state; }
  const std::vector<std::unique_ptr<StateRelay>>& Relays();

  void Enabled() override;
  void Disabled() override;

private:
  void Advance(float seconds) override;
  void ApplyFirstPose() override;
  void ResetIfHidden();  // If its object was hidden since it was last asked, even while the animator itself was off.
  void ProcessTriggers();
  void Enter(const Engine::Animation::State& next, float atTime = 0);
  void NotifyRelay(const Engine::Animation::State& state, Event<StateRelay&, const StateInfo&> StateRelay::*what);
  float CurrentSpeed() const;
  void WritePose();

  const Engine::Animation::State* state = nullptr;
  float time = 0;            // In the clip; grows on after its end.
  float lastEventTime = -1;  // Events up to here have come.
  int entries = 0;
  int hideCount = 0;
  bool isNew = false;  // Shows its first moment before time runs.
  std::vector<std::string> triggers;
  Lib::DbDictionary<std::string, float> floats;
  std::vector<std::unique_ptr<StateRelay>> relays;
  Pose pose;
};

// Plays single clips of an Animation by name; the last picture stays.
class ClipPlayer final : public AnimatorBase {
public:
  RequiredRef<Engine::Animation> Animation;
  std::string Automatic;  // The clip that plays whenever the object is activated.
  float Speed = 1;
  FIELDS(Animation, Automatic, Speed)

  void Play(std::string_view clip = {}, float normalizedTime = 0);  // Without a name: the automatic or the first one.
  void Stop();
  bool IsPlaying(std::string_view clip = {}) const;

  void Enabled() override;
  void Disabled() override;

private:
  void Advance(float seconds) override;
  void ApplyFirstPose() override;

  const Engine::Animation::Clip* playing = nullptr;
  float time = 0;
  float lastEventTime = -1;
  int playCount = 0;
  bool isNew = false;
  Pose pose;
};

}  // namespace Engine
