#pragma once

#include <functional>

#include "engine/core/component.h"
#include "ui/event.h"

namespace Lib::Ui {

// Manages popovers: short explanations that appear when the player touches something, such as a chest or a perk. After
// a tap, a popover stays open for a few seconds to give the player time to read it. After a long press, it closes as
// soon as the finger is lifted. Any other touch, key press, new window or scene change also closes it, so there is
// never more than one.
class PopoverManager final : public Tracked {
public:
  explicit PopoverManager(Evt::EventDispatcher& dispatcher) { dispatcher.Any.Add<&PopoverManager::OnEvent>(this); }

  // Call this when the player touches `component`, before showing its popover, because the call closes any other open
  // popover. `close` has to hide the new popover.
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
