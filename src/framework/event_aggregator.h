#pragma once

#include <functional>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/event.h"
#include "engine/core/coroutine.h"

namespace Kelvar {

// Hands events to whoever listens to their class: those of high priority first, and whoever came last before the
// others. A handler may keep the event from those after it.
class EventAggregator : public Tracked {
public:
  enum class HandlerPriority { High, Normal };
  // An error then only ends its priority, and is thrown when all others have heard.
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
  void StopPropagation() { stop = Stop::AfterPriority; }  // The event that is being delivered now.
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

  std::unordered_map<std::type_index, Handlers> handlers[2];  // By priority.
  Stop stop = Stop::Not;
  uint64_t lastId = 0;
};

// A routine that ends with the next event of a class: co_await WaitForEvent<BattleWon>(events);
template <class T>
Engine::Coroutine WaitForEvent(Ref<EventAggregator> events) {
  bool isOver = false;
  Subscription waiting =
      events->Register<T>([&](T&) { isOver = true; }, EventAggregator::HandlerPriority::Normal, true);
  struct Leaving {
    Ref<EventAggregator> events;
    Subscription waiting;
    ~Leaving() {
      if (events) events->Unregister(waiting);
    }
  } leaving{events, waiting};
  co_await Engine::Until([&] { return isOver || !events; });
}

}  // namespace Kelvar
