#include "ui/window.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/canvas/image.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/coroutine.h"
#include "engine/core/frame_time.h"
#include "engine/core/template_requirements.h"
#include "engine/core/world.h"

namespace Lib::Ui {

static std::string ClipName(const std::string& trigger) { return "Window" + trigger; }

void Window::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  if (CloseByTapOutside) needs.Child("Panel");
  if (!OpenAnim.empty()) needs.Trigger(Animator, OpenAnim, "OnEvent", "OpenFinished");
  if (!CloseAnim.empty()) needs.Trigger(Animator, CloseAnim, "OnEvent", "CloseFinished");
}

void Window::Init(const std::any&) {
  Owner()->SetLocalPosition({});
  Owner()->SetLocalScale({1, 1, 1});
}

// Makes the window fill the screen. A transparent image blocks touches on whatever is behind the window, even while the
// window's own images are loading.
void Window::MakeFullscreen() {
  Owner()->GetOrAdd<Engine::Rectangle>()->Fill();
  if (!Get<Engine::Image>()) Owner()->Add<Engine::Image>()->Color = {0, 0, 0, 0};
}

bool Window::HasAnimation(const std::string& trigger) const {
  if (!Animator || trigger.empty()) return false;
  if (Animator->Animation && Animator->Animation->FindClip(ClipName(trigger))) return true;
  Engine::World::Current().ReportProblem("the window " + Name() + " has no animation clip \"" + ClipName(trigger) +
                                         "\"");
  return false;
}

void Window::StartTransition(State newState, const std::string& trigger) {
  startTime = Engine::Time.Now;
  duration = waitTime = 0;
  state = newState;
  notifiedState = newState;
  if (trigger.empty()) return;
  duration = Animator->Animation->FindClip(ClipName(trigger))->Length;
  Animator->Trigger(trigger);
}

void Window::Open(bool skipAnim) {
  bool hasClip = !skipAnim && !CustomOpenAnim && HasAnimation(OpenAnim);
  StartTransition(State::Opening, hasClip ? OpenAnim : "");
  OpenStart(*this);
  OnOpen();
  bool hasCustomAnimation = CustomOpenAnim && !skipAnim;  // Started by the controller.
  if (hasClip || hasCustomAnimation) return;              // OnEvent continues when the animation ends.
  // Without an animation, CurrentState() already returns Open while the OpenFinished handlers are called. After an
  // animation, it still returns Opening at that point.
  notifiedState = State::Open;
  FinishTransition(State::Open);
}

void Window::Close(bool immediately) {
  bool hasClip = !immediately && HasAnimation(CloseAnim);
  StartTransition(State::Closing, hasClip ? CloseAnim : "");
  CloseStart(*this);
  OnClose();
  if (hasClip) return;            // OnEvent continues when the animation ends.
  notifiedState = State::Closed;  // CloseFinished handlers already see this state, as in Open.
  FinishTransition(State::Closed);
}

// Called by the animation clips. Ignores the end of the opening animation if the window has been closed in the
// meantime.
void Window::OnEvent(const std::string& name) {
  if (name == "OpenFinished" && state == State::Opening) FinishTransition(State::Open);
  if (name == "CloseFinished" && state == State::Closing) FinishTransition(State::Closed);
}

// Notifies the listeners that the window has opened or closed. They may close it or open it again, which changes
// `state`.
void Window::FinishTransition(State newState) {
  state = newState;
  if (newState == State::Open) OpenFinished(*this);
  else CloseFinished(*this);
  notifiedState = state;
}

// Reports an animation that doesn't send its final event. If the length of the animation is known, continues without
// the event, because other windows may be waiting.
void Window::CheckTimeout() {
  constexpr float gracePeriod = 1, longestFrame = 0.1f;
  waitTime += std::min(Engine::Time.Step, longestFrame);
  float timeout = duration > 0 ? duration + gracePeriod : Engine::Wait::WarningDelay;
  if (waitTime < timeout) return;
  waitTime = 0;
  std::string_view missingEvent = state == State::Opening ? "OpenFinished" : "CloseFinished";
  Engine::World::Current().ReportProblem(
      fmt::format("the window {} didn't receive OnEvent(\"{}\") from its animation", Name(), missingEvent));
  if (duration > 0) OnEvent(std::string(missingEvent));
}

void Window::Frame() {
  if (state == State::Opening || state == State::Closing) {
    ProgressChanged(*this, state, duration > 0 ? float(Engine::Time.Now - startTime) / duration : 1);
    CheckTimeout();
  }
  OnUpdate();
}

}  // namespace Lib::Ui
