#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/ref.h"

// Identifies a handler of an Event, so that it can be removed.
enum class Subscription : uint64_t { None };

// Counts all existing event handlers: each handler contains a HandlerCounter. The leak detector compares the count with
// the one from the previous visit to the lobby.
struct HandlerCounter {
  static inline std::atomic<int> Count = 0;
  HandlerCounter() { ++Count; }
  HandlerCounter(const HandlerCounter&) { ++Count; }
  HandlerCounter& operator=(const HandlerCounter&) = default;
  ~HandlerCounter() { --Count; }
};

// An event that other code can subscribe to. Raising it calls all handlers synchronously, in the order they were added.
//
// - Adding or removing handlers while the event is being raised only takes effect the next time it is raised.
// - A handler is skipped if its owner has been destroyed.
// - If a handler throws, the remaining ones aren't called.
template <class... Args>
class Event {
public:
  // Adds a method as a handler: event.Add<&Hud::OnEnergyFull>(hud). A method that is added twice is called twice, and
  // has to be removed twice.
  template <auto Method, class Owner>
  Subscription Add(Owner* owner) {
    Handler handler{.object = owner, .call = &CallMethod<Method, Owner>};
    if constexpr (std::is_base_of_v<Tracked, Owner>) handler.owner = LifetimeToken(owner);
    return Append(std::move(handler));
  }
  template <auto Method, class Owner>
  void Remove(Owner* owner) {
    RemoveLast(
        [&](const Handler& handler) { return handler.object == owner && handler.call == &CallMethod<Method, Owner>; });
  }

  Subscription Add(std::function<void(Args...)> function) { return Append(MakeHandler(std::move(function))); }
  Subscription Add(const Tracked* owner, std::function<void(Args...)> function) {
    Handler handler = MakeHandler(std::move(function));
    handler.owner = LifetimeToken(owner);
    return Append(std::move(handler));
  }
  void Remove(Subscription token) {
    RemoveLast([&](const Handler& handler) { return handler.token == token; });
  }
  void Clear() { handlers.reset(); }

  bool HasListeners() const { return handlers != nullptr; }  // Lets callers skip work if there are no handlers.

  void operator()(Args... args) const {
    if (!handlers) return;
    std::shared_ptr<const Handlers> snapshot = handlers;
    for (const Handler& handler : *snapshot) {
      if (!handler.owner.IsSet() || !handler.owner.IsOver()) handler.call(handler.object, args...);
    }
  }

private:
  struct Handler {
    void* object = nullptr;
    void (*call)(void* object, Args... args) = nullptr;
    std::shared_ptr<void> function = nullptr;
    LifetimeToken owner = {};
    Subscription token = {};
    HandlerCounter counter = {};
  };
  using Handlers = std::vector<Handler>;

  template <auto Method, class Owner>
  static void CallMethod(void* owner, Args... args) {
    (static_cast<Owner*>(owner)->*Method)(args...);
  }

  static Handler MakeHandler(std::function<void(Args...)> function) {
    auto shared = std::make_shared<std::function<void(Args...)>>(std::move(function));
    void* object = shared.get();
    return {.object = object,
            .call = [](void* callee, Args... args) { (*static_cast<std::function<void(Args...)>*>(callee))(args...); },
            .function = std::move(shared)};
  }

  // Returns the list of handlers for modification. Copy-on-write: if the list is shared, for example with a call that
  // is iterating over it, it is replaced with a copy first.
  Handlers& MutableHandlers() {
    if (!handlers) handlers = std::make_shared<Handlers>();
    else if (handlers.use_count() > 1) handlers = std::make_shared<Handlers>(*handlers);
    return *handlers;
  }
  Subscription Append(Handler handler) {
    handler.token = static_cast<Subscription>(++lastId);
    Handlers& list = MutableHandlers();
    std::erase_if(list, [](const Handler& old) { return old.owner.IsSet() && old.owner.IsOver(); });
    list.push_back(std::move(handler));
    return static_cast<Subscription>(lastId);
  }
  // Removes the most recently added handler that passes the test.
  template <class Test>
  void RemoveLast(Test test) {
    if (!handlers) return;
    for (size_t i = handlers->size(); i-- > 0;) {
      if (!test((*handlers)[i])) continue;
      Handlers& list = MutableHandlers();
      list.erase(list.begin() + std::ptrdiff_t(i));
      if (list.empty()) handlers.reset();
      return;
    }
  }

  std::shared_ptr<Handlers> handlers;
  uint64_t lastId = 0;
};
