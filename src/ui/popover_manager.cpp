#include "ui/popover_manager.h"

#include <algorithm>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"

namespace Lib::Ui {

using Engine::Input, Engine::Time;

void PopoverManager::Open(Ref<Engine::Component> on, std::function<void()> close) {
  if (anchor != on) Close();
  anchor = on;
  closePopover = std::move(close);
  openedAt = Time.UnscaledNow;
  isHeld = true;
}

void PopoverManager::ReleaseTouch(const Engine::Component& on) {
  constexpr double held = 1;  // Seconds.
  if (anchor != &on) return;
  isHeld = false;
  bool isTap = Input.WasReleased() && Time.UnscaledNow - openedAt < held;
  if (!isTap) Close();
}

bool PopoverManager::Close() {
  Ref<Engine::Component> on = std::exchange(anchor, nullptr);
  std::function<void()> close = std::exchange(closePopover, nullptr);
  bool isSeen = on && on->IsEnabledInScene();
  if (on) close();
  return isSeen;
}

void PopoverManager::Frame() {
  constexpr double enough = 5;
  if (!anchor) return;
  double since = Time.UnscaledNow - openedAt;
  bool isElsewhere = Input.WasPressed() || std::ranges::any_of(Input.KeyEvents(), &Engine::KeyEvent::IsDown);
  if (!anchor->IsEnabledInScene() || (isElsewhere && since > 0) || (!isHeld && since >= enough)) Close();
}

void PopoverManager::OnEvent(const Evt::Event& event) {
  if (event.Type == Evt::Types::WindowOpen || event.Type == Evt::Types::SceneLoaded) Close();
}

}  // namespace Lib::Ui
