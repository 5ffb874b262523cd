#include "ui/window.h"

#include "engine/canvas/rectangle.h"
#include "engine/core/frame_time.h"
#include "engine/core/needs.h"
#include "engine/core/world.h"

namespace Lib::Ui {

static std::string ClipOf(const std::string& trigger) { return "Window" + trigger; }

void Window::Declare(Engine::Needs& needs) const {
  if (CloseByTapOutside) needs.Child("Panel");
  if (!OpenAnim.empty()) needs.Trigger(Animator, OpenAnim, "OnEvent", "OpenFinished");
  if (!CloseAnim.empty()) needs.Trigger(Animator, CloseAnim, "OnEvent", "CloseFinished");
}

void Window::Init(const std::any&) {
  Owner()->SetLocalPosition({});
  Owner()->SetLocalScale({1, 1, 1});
}

void Window::MakeFullscreen() { Owner()->GetOrAdd<Engine::Rectangle>()->Fill(); }

bool Window::HasAnimation(const std::string& trigger) const {
  if (!Animator || trigger.empty()) return false;
  if (Animator->Animation && Animator->Animation->FindClip(ClipOf(trigger))) return true;
  Engine::World::Current().Complain("the window " + Name() + " has no clip \"" + ClipOf(trigger) + "\"");
  return false;
}

void Window::Begin(State to, const std::string& trigger) {
  startTime = Engine::Time.Now;
  duration = 0;
  state = to;
  if (trigger.empty()) return;
  duration = Animator->Animation->FindClip(ClipOf(trigger))->Length;
  Animator->Trigger(trigger);
}

void Window::Open(bool skipAnim) {
  bool hasClip = !skipAnim && !CustomOpenAnim && HasAnimation(OpenAnim);
  Begin(State::Opening, hasClip ? OpenAnim : "");
  OpenStart(*this);
  OnOpen();
  if (hasClip || (CustomOpenAnim && !skipAnim)) return;
  state = State::Open;
  OnEvent("OpenFinished");
}

void Window::Close(bool immediately) {
  bool hasClip = !immediately && HasAnimation(CloseAnim);
  Begin(State::Closing, hasClip ? CloseAnim : "");
  CloseStart(*this);
  OnClose();
  if (hasClip) return;
  state = State::Closed;
  OnEvent("CloseFinished");
}

void Window::OnEvent(const std::string& name) {
  if (name == "CloseFinished") {
    CloseFinished(*this);
    state = State::Closed;
  } else if (name == "OpenFinished" && state != State::Closing) {  // Else it was closed before it had opened.
    OpenFinished(*this);
    state = State::Open;
  }
}

void Window::Frame() {
  if (state == State::Opening || state == State::Closing) {
    ProgressChanged(*this, state, duration > 0 ? float(Engine::Time.Now - startTime) / duration : 1);
  }
  OnUpdate();
}

}  // namespace Lib::Ui
