#pragma once

#include <functional>

#include "engine/core/component.h"
#include "ui/event.h"

namespace Lib::Ui {

// Words that come when a finger touches something: what is in a chest, what a talent does. Who taps has time to read
// them, and who holds them is done when they let go. Any other touch, key, window or scene takes them away, so there is
// only one lot at a time.
class PopoverManager final : public Tracked {
public:
  explicit PopoverManager(Evt::EventDispatcher& news) { news.Any.Add<&PopoverManager::OnEvent>(this); }

  // A finger has come down on that. Other words go in this call, so show the new ones after it.
  void Open(Ref<Engine::Component> on, std::function<void()> close);
  void ReleaseTouch(const Engine::Component& on);  // Its finger was lifted, or has begun to drag what it is on.
  bool Close();                                    // False when there were none to see.

  void Frame();

private:
  void OnEvent(const Evt::Event& event);

  Ref<Engine::Component> anchor;  // Without it nobody is there to close them.
  std::function<void()> closePopover;
  double openedAt = 0;
  bool isHeld = false;
};

}  // namespace Lib::Ui
