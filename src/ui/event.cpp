#include "ui/event.h"

namespace Lib::Ui::Evt {

void Event::Send() const {
  if (EventDispatcher::Current) EventDispatcher::Current->Dispatch(*this);
}

void EventDispatcher::Dispatch(const Event& event) {
  Any(event);
  auto listeners = special.find(event.Type);
  if (listeners != special.end()) listeners->second(event.Param);
}

}  // namespace Lib::Ui::Evt
