#pragma once

#include <functional>
#include <string>

#include "base/event.h"
#include "engine/core/animator.h"
#include "ui/controller.h"

namespace Lib::Ui {

// The view of a window. Its animator shows and hides it with the "WindowOpen" and "WindowClose" clips, which have to
// call OnEvent("OpenFinished") and OnEvent("CloseFinished") at the end.
class Window : public Component {
public:
  enum class State { Open, Opening, Closing, Closed };

  // Set in the template file.
  bool Cache = false;              // Keeps the window after it has closed, to reuse it next time.
  bool FullScreen = false;         // Fills the screen. The lobby section behind it isn't drawn.
  bool CloseByTapOutside = false;  // Closes the window if the player taps outside its "Panel" child.
  // How long rapid taps are ignored after the window comes to the front, in seconds. Can be shorter if an accidental
  // tap does no harm.
  float TapDebounce = 1;
  // If true, the controller starts the opening animation itself, for example once the figures have loaded. This
  // animation also has to end with OnEvent("OpenFinished").
  bool CustomOpenAnim = false;
  std::string OpenAnim;  // Animator triggers. If empty, the window appears or disappears without an animation.
  std::string CloseAnim;
  Ref<Engine::Animator> Animator;
  FIELDS(Cache, FullScreen, CloseByTapOutside, TapDebounce, CustomOpenAnim, OpenAnim, CloseAnim, Animator)
  CALLABLE(OnEvent)

  ::Event<Window&> OpenStart;
  ::Event<Window&> OpenFinished;
  ::Event<Window&> CloseStart;
  ::Event<Window&> CloseFinished;
  ::Event<Window&, State, float /*progress*/> ProgressChanged;  // Raised every frame while the window opens or closes.

  const std::string& Name() const { return Owner()->Name; }
  // Returns the current state. At the end of an animation, it changes only after all listeners have been called.
  State CurrentState() const { return notifiedState; }
  bool IsOpen() const { return state == State::Open; }  // Already true while OpenFinished is being sent.
  void Open(bool skipAnim = false);
  void Close(bool immediately = false);
  void OnEvent(const std::string& name);  // Called by the animation clips with "OpenFinished" or "CloseFinished".
  void MakeFullscreen();

  using Component::Init;
  void Init(const std::any& param) override;
  void Frame() override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

protected:
  virtual void OnOpen() {}
  virtual void OnClose() {}
  virtual void OnUpdate() {}  // Called every frame.

private:
  bool HasAnimation(const std::string& trigger) const;
  void StartTransition(State newState, const std::string& trigger);
  void FinishTransition(State newState);
  void CheckTimeout();

  State state = State::Open, notifiedState = State::Open;
  double startTime = 0;
  float duration = 0;
  float waitTime = 0;  // Seconds spent waiting for the end of the animation. Very long frames are capped.
};

// The controller of a window. Windows are opened by name, with a single parameter that is passed to Init.
class WindowController : public Controller {
public:
  // Set in the template file, or in Created or Init.
  bool DestroyOnSceneLoad = true;
  bool UseCustomInit = false;  // Calls UiConfig::CustomWindowOpenInit when the window opens.
  // If true, requests to open the window while it is already open are queued: after it has closed, it opens again, once
  // for each request. If false, these requests are ignored.
  bool KeepsRequests = false;
  FIELDS(DestroyOnSceneLoad, UseCustomInit, KeepsRequests)

  Ref<Window> View;
  bool HasBackground = false;  // The window was opened with the dimmed background.

  virtual void OnActive() {}  // Called when the window is shown again after being hidden.
  // Returns a function that takes the player from the shop back to this window, or an empty function.
  virtual std::function<void()> ReturnAction() { return {}; }

  void Created() override { View = Get<Window>(); }  // Overrides have to call this.
};

}  // namespace Lib::Ui
