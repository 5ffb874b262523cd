/*
 * Tracks at most one set of temporarily shown words by the touched component and the callback that
 * hides them. Opening on another component hides the old words first. A quick tap leaves them up
 * until Frame or OnEvent closes them.
 */
#include "ui/brief_words.h"

#include <algorithm>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"

namespace Lib::Ui {

using Engine::Input, Engine::Time;

void BriefWords::Open(Ref<Engine::Component> on, std::function<void()> close) {
  if (touched != on) Close();
  touched = on;
  closeWords = std::move(close);
  openedAt = Time.UnscaledNow;
  isHeld = true;
}

void BriefWords::LetGo(const Engine::Component& on) {
  constexpr double held = 1;  // Seconds.
  if (touched != &on) return;
  isHeld = false;
  // A release after 0.4 seconds keeps the words open, while one after 1.5 seconds closes them.
  bool isTap = Input.WasReleased() && Time.UnscaledNow - openedAt < held;
  if (!isTap) Close();
}

bool BriefWords::Close() {
  // Both fields are emptied before the callback runs, so a nested Close finds nothing left to
  // close.
  Ref<Engine::Component> on = std::exchange(touched, nullptr);
  std::function<void()> close = std::exchange(closeWords, nullptr);
  bool isSeen = on && on->IsOn();
  if (on) close();
  return isSeen;
}

void BriefWords::Frame() {
  constexpr double enough = 5;
  if (!touched) return;
  double since = Time.UnscaledNow - openedAt;
  bool isElsewhere = Input.WasPressed() || std::ranges::any_of(Input.KeyEvents(), &Engine::KeyEvent::IsDown);
  if (!touched->IsOn() || (isElsewhere && since > 0) || (!isHeld && since >= enough)) Close();
}

void BriefWords::OnEvent(const Evt::Event& event) {
  if (event.Type == Evt::Types::WindowOpen || event.Type == Evt::Types::SceneLoaded) Close();
}

}  // namespace Lib::Ui
