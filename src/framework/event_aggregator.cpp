#include "framework/event_aggregator.h"

#include <exception>

namespace Kelvar {

Subscription EventAggregator::Add(std::type_index type, HandlerPriority priority, Handler handler) {
  handler.Token = static_cast<Subscription>(++lastId);
  return handlers[size_t(priority)][type].emplace_back(std::move(handler)).Token;
}

void EventAggregator::Unregister(Subscription handler) {
  for (auto& classes : handlers) {
    for (auto& [type, list] : classes)
      std::erase_if(list, [&](const Handler& registered) { return registered.Token == handler; });
  }
}

int EventAggregator::GetNumberOfHandlers() const {
  size_t count = 0;
  for (const auto& classes : handlers) {
    for (const auto& [type, list] : classes) count += list.size();
  }
  return int(count);
}

void EventAggregator::Deliver(std::type_index type, void* event) {
  Stop outerStop = std::exchange(stop, Stop::Not);  // Belongs to the outer event if a handler sends this one.
  std::exception_ptr failure;
  for (auto& classes : handlers) {
    Handlers current = classes[type];  // A copy, so that handlers can be added or removed during the delivery.
    try {
      for (size_t i = current.size(); i-- > 0 && stop != Stop::Now;) {
        if (current[i].IsOnce) Unregister(current[i].Token);
        current[i].Call(event);
      }
    } catch (...) {
      if (!failure) failure = std::current_exception();
      if (!DelayExceptionsOnTrigger) break;
    }
    if (stop != Stop::Not) break;
  }
  stop = outerStop;
  if (failure) std::rethrow_exception(failure);
}

}  // namespace Kelvar
