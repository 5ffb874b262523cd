#include "framework/event_aggregator.h"

#include <exception>
#include <ranges>

namespace Kelvar {

Subscription EventAggregator::Add(std::type_index type, HandlerPriority priority, Handler handler) {
  handler.Token = static_cast<Subscription>(++lastId);
  return handlers[size_t(priority)][type].emplace_back(std::move(handler)).Token;
}

void EventAggregator::Unregister(Subscription handler) {
  for (auto& handlersByType : handlers) {
    for (auto& [type, typeHandlers] : handlersByType)
      std::erase_if(typeHandlers, [&](const Handler& registered) { return registered.Token == handler; });
  }
}

int EventAggregator::GetNumberOfHandlers() const {
  size_t count = 0;
  for (const auto& handlersByType : handlers) {
    for (const auto& [type, typeHandlers] : handlersByType) count += typeHandlers.size();
  }
  return int(count);
}

void EventAggregator::Deliver(std::type_index type, void* event) {
  // A handler can trigger another event, so save the outer event's state and restore it at the end.
  Stop outerStop = std::exchange(stop, Stop::Not);
  std::exception_ptr firstException;
  for (auto& handlersByType : handlers) {
    // Copy the list, so that handlers can be added or removed during the delivery.
    Handlers typeHandlers = handlersByType[type];
    try {
      for (const Handler& handler : std::views::reverse(typeHandlers)) {  // The newest handler first.
        if (stop == Stop::Now) break;
        if (handler.IsOnce) Unregister(handler.Token);
        handler.Call(event);
      }
    } catch (...) {
      if (!firstException) firstException = std::current_exception();
      if (!DelayExceptionsOnTrigger) break;
    }
    if (stop != Stop::Not) break;  // Handlers with a lower priority don't get the event.
  }
  stop = outerStop;
  if (firstException) std::rethrow_exception(firstException);
}

}  // namespace Kelvar
