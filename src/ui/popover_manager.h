#pragma once

#include <functional>

#include "engine/core/component.h"
#include "ui/event.h"

namespace Lib::Ui {

// Manages popovers: short explanations that appear when the player touches something, such as a chest or a perk.
// After a tap, a popover stays open for a few seconds, so that there is time to read it. If the player holds the finger
// down, it closes when the finger is lifted. Any other touch, key, window or scene closes it, so there is never more
// than one.
class PopoverManager final : public Tracked {
public:
  explicit PopoverManager(Evt::EventDispatcher& dispatcher) { dispatcher.Any.Add<&PopoverManager::OnEvent>(this); }

  // Call this when the player touches `component`, and before you show its popover, because this call closes any other
  // one. `close` has to hide the popover.
  void Open(Ref<Engine::Component> component, std::function<void()> close);
  // Call this when the finger on the component is lifted or starts a drag.
  void ReleaseTouch(const Engine::Component& component);
  bool Close();  // Returns false if no popover was visible.

  void Frame();

private:
  void OnEvent(const Evt::Event& event);

  Ref<Engine::Component> anchor;  // The touched component. If it has been destroyed, `closePopover` isn't called.
  std::function<void()> closePopover;
  double openedAt = 0;
  bool isHeld = false;
};

}  // namespace Lib::Ui
