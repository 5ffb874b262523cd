#pragma once

#include <string>
#include <vector>

#include "engine/core/animator.h"
#include "engine/sound/audio_clip.h"
#include "framework/behaviour_god.h"
#include "ui/event.h"

// Small things that templates do by themselves when something happens on the screen: "when BtnFight is clicked, play
// this sound".
namespace Lib::Ui::Action {

// Waits for its event, and then for its delay.
class ActionBase : public Core::BehaviourGod {
public:
  std::string Name;  // Goes out with ActionFinished.
  Evt::Types Type = Evt::Types::Click;
  std::string Param;               // Exactly this one's event.
  float Delay = 0;                 // Seconds of game time.
  bool DestroyAfterFinish = true;  // Only animations ever finish.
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

// Plays an animation.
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
  Ref<const Engine::AudioClip> Clip;  // Or this one.
  FIELDS_WITH_BASE(ActionBase, ClipName, Clip)

protected:
  void OnRun() override;
};

// Hands on what it is told to those who listen to it, and to nobody else.
class EventManager final : public Engine::Component {
public:
  ::Event<const Evt::Event&> TriggerEvent;
};

// What is heard of all that happens on the screens: {"Click": "ButtonClick", "WindowOpen LoadingWindow": ""}. Of
// several at once it is the last one named here, and none beside a sound of its own, such as a chest's that opens.
class EventSounds final : public Core::BehaviourGod {
public:
  DbDictionary<std::string, std::string> Sounds;
  FIELDS(Sounds)

  void Enabled() override { Evt::Event::Register<&EventSounds::OnEventReceived>(this); }
  void Disabled() override { Evt::Event::Unregister<&EventSounds::OnEventReceived>(this); }
  void LateFrame() override;

private:
  void OnEventReceived(const Evt::Event& event);
  const std::string* next = nullptr;  // In the table.
};

}  // namespace Lib::Ui::Action
