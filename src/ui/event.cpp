#include "ui/event.h"

namespace Lib::Ui::Evt {

void Event::Send() const {
  if (EventDispatcher::Current) EventDispatcher::Current->Dispatch(*this);
}

std::string Event::Describe() const {
  std::string text(NameOf(Type));
  if (!Param.empty()) text += " " + Param;
  if (Param2) text += " " + *Param2;
  return text;
}

void EventDispatcher::Dispatch(const Event& event) {
  Trace(event);
  Any(event);
  auto listeners = typeEvents.find(event.Type);
  if (listeners != typeEvents.end()) listeners->second(event.Param);
}

}  // namespace Lib::Ui::Evt
