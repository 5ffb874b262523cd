#pragma once

#include <functional>
#include <string>

#include "base/event.h"
#include "engine/core/animator.h"
#include "ui/controller.h"

namespace Lib::Ui {

// The half of a window that is seen. It comes and goes with the clips "WindowOpen" and "WindowClose" of its animator,
// whose last event is OnEvent("OpenFinished") and OnEvent("CloseFinished").
class Window : public Component {
public:
  enum class State { Open, Opening, Closing, Closed };

  // From the template.
  bool Cache = false;              // Kept when it has closed, for the next time.
  bool FullScreen = false;         // Fills the screen; the lobby behind it isn't drawn meanwhile.
  bool CloseByTapOutside = false;  // Outside of its child "Panel".
  float TapDebounce = 1;           // Seconds after it has come to the front; fewer where no tap gives anything away.
  bool CustomOpenAnim = false;     // It opens in a way of its own and calls OnEvent("OpenFinished") itself.
  std::string OpenAnim;            // Triggers of the animator. Without one it is simply there, or gone.
  std::string CloseAnim;
  Ref<Engine::Animator> Animator;
  FIELDS(Cache, FullScreen, CloseByTapOutside, TapDebounce, CustomOpenAnim, OpenAnim, CloseAnim, Animator)
  CALLABLE(OnEvent)

  ::Event<Window&> OpenStart;
  ::Event<Window&> OpenFinished;
  ::Event<Window&> CloseStart;
  ::Event<Window&> CloseFinished;
  ::Event<Window&, State, float /*progress*/> ProgressChanged;  // Every frame while it opens or closes.

  const std::string& Name() const { return Owner()->Name; }
  State CurrentState() const { return notifiedState; }  // Not the new one before all have heard of it.
  bool IsOpen() const { return state == State::Open; }  // Also while it says so.
  void Open(bool skipAnim = false);
  void Close(bool immediately = false);
  void OnEvent(const std::string& name);  // "OpenFinished" or "CloseFinished".
  void MakeFullscreen();

  using Component::Init;
  void Init(const std::any& param) override;
  void Frame() override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

protected:
  virtual void OnOpen() {}
  virtual void OnClose() {}
  virtual void OnUpdate() {}  // Every frame.

private:
  bool HasAnimation(const std::string& trigger) const;
  void StartTransition(State to, const std::string& trigger);
  void Finish(State as);
  void CheckTimeout();

  State state = State::Open, notifiedState = State::Open;
  double startTime = 0;
  float duration = 0;
  float waited = 0;  // For the end of its animation, in seconds that a player would call so.
};

// The half of a window that thinks. It is opened by name with one parameter, which comes to its Init.
class WindowController : public Controller {
public:
  // From the template, or set while it is created or initialised.
  bool DestroyOnSceneLoad = true;
  bool UseCustomInit = false;  // The game's own hook runs for it.
  bool KeepsRequests = false;  // Asked for while it is open, it opens again afterwards: no message gets lost.
  FIELDS(DestroyOnSceneLoad, UseCustomInit, KeepsRequests)

  Ref<Window> View;
  bool HasBackground = false;  // It was opened with the dimmed background behind it.

  virtual void OnActive() {}                                   // It is shown again after it was hidden.
  virtual std::function<void()> ReturnAction() { return {}; }  // From the shop, for which it is left.

  void Created() override { View = Get<Window>(); }  // Overriders call this.
};

}  // namespace Lib::Ui
