#pragma once

#include <string>
#include <vector>

#include "engine/core/animator.h"
#include "engine/sound/audio_clip.h"
#include "framework/behaviour_god.h"
#include "ui/event.h"

// Components that let templates react to UI events, for example by playing a sound when BtnFight is clicked.
namespace Lib::Ui::Action {

// Base class of actions. An action runs `Delay` seconds after a UI event of type `Type` with the parameter `Param`.
class ActionBase : public Core::BehaviourGod {
public:
  std::string Name;  // The parameter of the ActionFinished event, which is sent by all actions except ActionSound.
  Evt::Types Type = Evt::Types::Click;
  std::string Param;               // The action only runs if the event has exactly this parameter.
  float Delay = 0;                 // Seconds of game time.
  bool DestroyAfterFinish = true;  // Only used by ActionAnim.
  FIELDS(Name, Type, Param, Delay, DestroyAfterFinish)
  ::Event<> OnRunAction;

  void Run();

  void Enabled() override { Evt::Event::Register<&ActionBase::OnEventReceived>(this); }
  void Disabled() override { Evt::Event::Unregister<&ActionBase::OnEventReceived>(this); }

protected:
  virtual void OnRun() {}

private:
  void OnEventReceived(const Evt::Event& event);
  void RunNow();
};

// Plays an animation, then sends ActionFinished.
class ActionAnim final : public ActionBase {
public:
  Ref<Engine::ClipPlayer> Animation;
  FIELDS_WITH_BASE(ActionBase, Animation)
  void Frame() override;

protected:
  void OnRun() override;

private:
  bool isStarted = false;
};

// Shows or hides objects.
class ActionEnabler final : public ActionBase {
public:
  bool Enable = false;
  std::vector<Ref<Engine::Object>> GameObjects;
  FIELDS_WITH_BASE(ActionBase, Enable, GameObjects)

protected:
  void OnRun() override;
};

class ActionSound final : public ActionBase {
public:
  std::string ClipName;
  Ref<const Engine::AudioClip> Clip;  // Played instead of ClipName if set.
  FIELDS_WITH_BASE(ActionBase, ClipName, Clip)

protected:
  void OnRun() override;
};

// A separate channel for UI events. Events sent through it only reach the listeners of TriggerEvent. Currently unused.
class EventManager final : public Engine::Component {
public:
  ::Event<const Evt::Event&> TriggerEvent;
};

// Plays sounds for UI events. `Sounds` maps an event type, or an event for a particular button or window, to a sound:
//
//   {"Click": "ButtonClick", "WindowOpen": "WindowOpen", "WindowOpen LoadingWindow": ""}
//
// If several events occur in the same frame, only the sound that comes last in `Sounds` is played. No sound is played
// if another named sound effect, such as a chest opening, has already started in that frame.
class EventSounds final : public Core::BehaviourGod {
public:
  DbDictionary<std::string, std::string> Sounds;
  FIELDS(Sounds)

  void Enabled() override { Evt::Event::Register<&EventSounds::OnEventReceived>(this); }
  void Disabled() override { Evt::Event::Unregister<&EventSounds::OnEventReceived>(this); }
  void LateFrame() override;

private:
  void OnEventReceived(const Evt::Event& event);
  const std::string* nextSound = nullptr;  // The sound to play at the end of this frame, or null. Points into `Sounds`.
};

}  // namespace Lib::Ui::Action
