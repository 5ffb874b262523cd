#pragma once

#include <functional>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/event.h"
#include "engine/core/coroutine.h"

namespace Kelvar {

// Delivers each event to the handlers that are registered for its class. High-priority handlers are called first.
// Within each priority, the newest handler is called first. A handler can stop the event from propagating any further.
class EventAggregator : public Tracked {
public:
  enum class HandlerPriority { High, Normal };
  // If true, an exception in a handler skips only the remaining handlers with the same priority, and is rethrown at the
  // end. If false, it skips all remaining handlers.
  bool DelayExceptionsOnTrigger = false;

  template <class T>
  Subscription Register(std::function<void(T& event)> handler, HandlerPriority priority = HandlerPriority::Normal,
                        bool once = false) {
    return Add(
        typeid(T), priority,
        {.Call = [handler = std::move(handler)](void* event) { handler(*static_cast<T*>(event)); }, .IsOnce = once});
  }
  void Unregister(Subscription handler);
  int GetNumberOfHandlers() const;

  template <class T>
  void Trigger(T event) {
    Deliver(typeid(T), &event);
  }
  // Skips the handlers with a lower priority. StopPropagationImmediately also skips the remaining ones with the same
  // priority.
  void StopPropagation() { stop = Stop::AfterPriority; }
  void StopPropagationImmediately() { stop = Stop::Now; }

private:
  struct Handler {
    std::function<void(void* event)> Call;
    bool IsOnce = false;
    Subscription Token = {};
  };
  using Handlers = std::vector<Handler>;
  enum class Stop { Not, AfterPriority, Now };
  Subscription Add(std::type_index type, HandlerPriority priority, Handler handler);
  void Deliver(std::type_index type, void* event);

  std::unordered_map<std::type_index, Handlers> handlers[2];  // Indexed by priority.
  Stop stop = Stop::Not;
  uint64_t lastId = 0;
};

// A coroutine that waits for the next event of a class: co_await WaitForEvent<BattleWon>(events);
template <class T>
Engine::Coroutine WaitForEvent(Ref<EventAggregator> events) {
  bool hasOccurred = false;
  Subscription subscription =
      events->Register<T>([&](T&) { hasOccurred = true; }, EventAggregator::HandlerPriority::Normal, true);
  struct UnregisterOnExit {
    Ref<EventAggregator> events;
    Subscription subscription;
    ~UnregisterOnExit() {
      if (events) events->Unregister(subscription);
    }
  } unregisterOnExit{events, subscription};
  co_await Engine::Until([&] { return hasOccurred || !events; });
}

}  // namespace Kelvar
