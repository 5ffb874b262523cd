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

// Base class of the components that play animations. Every frame, animations advance before the Frame hooks run. Only
// the app root's Frame hook runs earlier, see World::SetAppRoot.
class AnimatorBase : public Component {
public:
  void Enabled() override;
  void Disabled() override;

protected:
  friend class AnimatorList;
  virtual void Advance(float seconds) = 0;  // Advances the animation and sends the clip's events.
  // Called if the component was enabled after this frame's animations had run. Sets the first pose, but doesn't send
  // any of the clip's events.
  virtual void ApplyFirstPose() = 0;

  // Calls the event's operation on the object's components. This may start another clip, so the caller has to check
  // afterwards whether the old one is still playing.
  void Send(const ClipEvent& event);

private:
  int animationSlot = -1;
};

// All enabled animation components.
class AnimatorList {
public:
  void Run();
  void PoseNewAnimators();

private:
  friend class AnimatorBase;
  std::vector<AnimatorBase*> animators;  // Contains null for disabled components until the next Run.
  size_t firstNew = 0;                   // Components from this index on are new and haven't been posed yet.
  bool isCompact = true;
};

struct StateInfo {
  std::string_view Name;
  float Length = 0;
  float NormalizedTime = 0;  // Greater than 1 after the clip has looped or ended.
  bool IsLooping = false;
};

// Raises events when an animator enters or leaves a state whose Relay matches this Name.
class StateRelay : public Tracked {
public:
  std::string Name;
  Event<StateRelay&, const StateInfo&> Entered;
  Event<StateRelay&, const StateInfo&> Left;
};

// Plays the states of an Animation. Triggers switch between them.
class Animator final : public AnimatorBase {
public:
  RequiredRef<Engine::Animation> Animation;
  float Speed = 1;  // 0 freezes the pose.
  FIELDS(Animation, Speed)

  // Switches to the state that this trigger leads to. The trigger stays pending while the animator is disabled or in a
  // state that doesn't accept it. Hiding the object clears all triggers. An unknown trigger is logged and ignored.
  void Trigger(std::string_view name);
  void ClearTrigger(std::string_view name);
  void SetFloat(std::string_view name, float value);
  float GetFloat(std::string_view name) const;
  // Jumps to this state without a transition. `normalizedTime` is the position in its clip, from 0 to 1.
  void Play(std::string_view state, float normalizedTime = 0);
  void Rebind();  // Returns to the start state and looks up the animated parts again.

  StateInfo State() const;
  bool IsInState(std::string_view state) const { return State().Name == state; }
  const std::vector<std::unique_ptr<StateRelay>>& Relays();

  void Enabled() override;
  void Disabled() override;

private:
  void Advance(float seconds) override;
  void ApplyFirstPose() override;
  // Starts over if the object has been hidden since the last call, even if the animator was disabled at the time.
  void ResetIfHidden();
  void ProcessTriggers();
  void EnterState(const Engine::Animation::State& next, float startTime = 0);
  void NotifyRelay(const Engine::Animation::State& state, Event<StateRelay&, const StateInfo&> StateRelay::*event);
  float CurrentSpeed() const;
  void WritePose();

  const Engine::Animation::State* state = nullptr;
  float time = 0;            // Time within the clip. Keeps increasing after the clip ends.
  float lastEventTime = -1;  // Events up to this time have been sent or skipped.
  int enterCount = 0;
  int hideCount = 0;
  bool isNew = false;  // The state has just been entered, so Advance skips the next time step.
  std::vector<std::string> triggers;
  Lib::DbDictionary<std::string, float> floats;
  std::vector<std::unique_ptr<StateRelay>> relays;
  Pose pose;
};

// Plays individual clips of an Animation by name. When a clip ends, the object stays in its last pose.
class ClipPlayer final : public AnimatorBase {
public:
  RequiredRef<Engine::Animation> Animation;
  std::string Automatic;  // If set, this clip starts whenever the component is enabled.
  float Speed = 1;
  FIELDS(Animation, Automatic, Speed)

  // Without a name, plays the Automatic clip, or the first one if there is none.
  void Play(std::string_view clip = {}, float normalizedTime = 0);
  void Stop();
  bool IsPlaying(std::string_view clip = {}) const;

  void Enabled() override;
  void Disabled() override;

private:
  void Advance(float seconds) override;
  void ApplyFirstPose() override;

  const Engine::Animation::Clip* playingClip = nullptr;
  float time = 0;
  float lastEventTime = -1;
  int playCount = 0;
  bool isNew = false;
  Pose pose;
};

}  // namespace Engine
