#include "ui/event.h"

namespace Lib::Ui::Evt {

static EventDispatcher* current = nullptr;

void Event::Send() const {
  if (current) current->Dispatch(*this);
}

EventDispatcher::EventDispatcher() { current = this; }
EventDispatcher::~EventDispatcher() {
  if (current == this) current = nullptr;
}
EventDispatcher* EventDispatcher::Current() { return current; }

void EventDispatcher::Dispatch(const Event& event) {
  Any(event);
  auto listeners = special.find(event.Type);
  if (listeners != special.end()) listeners->second(event.Param);
}

}  // namespace Lib::Ui::Evt
