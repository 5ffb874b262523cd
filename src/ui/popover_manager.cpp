#include "ui/popover_manager.h"

#include <algorithm>
#include <utility>

#include "engine/core/frame_time.h"
#include "engine/core/input.h"

namespace Lib::Ui {

using Engine::Input, Engine::Time;

void PopoverManager::Open(Ref<Engine::Component> component, std::function<void()> close) {
  if (anchor != component) Close();
  anchor = component;
  closePopover = std::move(close);
  openedAt = Time.UnscaledNow;
  isHeld = true;
}

void PopoverManager::ReleaseTouch(const Engine::Component& component) {
  constexpr double maxTapDuration = 1;  // Seconds.
  if (anchor != &component) return;
  isHeld = false;
  bool isTap = Input.WasReleased() && Time.UnscaledNow - openedAt < maxTapDuration;
  if (!isTap) Close();  // After a tap, the popover stays open for a while to give the player time to read it.
}

bool PopoverManager::Close() {
  Ref<Engine::Component> previousAnchor = std::exchange(anchor, nullptr);
  std::function<void()> close = std::exchange(closePopover, nullptr);
  bool wasVisible = previousAnchor && previousAnchor->IsEnabledInScene();
  if (previousAnchor) close();
  return wasVisible;
}

void PopoverManager::Frame() {
  constexpr double readingTime = 5;
  if (!anchor) return;
  double openTime = Time.UnscaledNow - openedAt;
  bool isOtherInput = Input.WasPressed() || std::ranges::any_of(Input.KeyEvents(), &Engine::KeyEvent::IsDown);
  bool isNew = openTime <= 0;  // If so, the input is the touch that opened the popover.
  bool hasTimedOut = !isHeld && openTime >= readingTime;
  if (!anchor->IsEnabledInScene() || (isOtherInput && !isNew) || hasTimedOut) Close();
}

void PopoverManager::OnEvent(const Evt::Event& event) {
  if (event.Type == Evt::Types::WindowOpen || event.Type == Evt::Types::SceneLoaded) Close();
}

}  // namespace Lib::Ui
