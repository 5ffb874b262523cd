#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "base/ref.h"

// Which handler of an Event; to take it off again.
enum class Subscription : uint64_t { None };

// Each handler of all events carries one, so that somebody can see when they grow ever more.
struct HandlerCounter {
  static inline std::atomic<int> Count = 0;
  HandlerCounter() { ++Count; }
  HandlerCounter(const HandlerCounter&) { ++Count; }
  HandlerCounter& operator=(const HandlerCounter&) = default;
  ~HandlerCounter() { --Count; }
};

// Something that others can listen to. Raising it calls the handlers at once, in the order in which they came,
// as they stood when the raise began: one that is removed meanwhile still hears it, a new one doesn't. A handler
// whose owner is gone is skipped. A handler that fails stops the raise.
template <class... Args>
class Event {
public:
  // event.Add<&Hud::OnEnergyFull>(hud): once more is called once more, and Remove takes the latest.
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

  bool HasListeners() const { return handlers != nullptr; }  // Lets a raiser skip work that nobody wants.

  void operator()(Args... args) const {
    if (!handlers) return;
    std::shared_ptr<const Handlers> raised = handlers;
    for (const Handler& handler : *raised) {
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
    auto kept = std::make_shared<std::function<void(Args...)>>(std::move(function));
    void* object = kept.get();
    return {.object = object,
            .call = [](void* f, Args... args) { (*static_cast<std::function<void(Args...)>*>(f))(args...); },
            .function = std::move(kept)};
  }

  // The list is only changed when no raise walks it; else a new one takes its place.
  Handlers& Change() {
    if (!handlers) handlers = std::make_shared<Handlers>();
    else if (handlers.use_count() > 1) handlers = std::make_shared<Handlers>(*handlers);
    return *handlers;
  }
  Subscription Append(Handler handler) {
    handler.token = static_cast<Subscription>(++lastId);
    Handlers& list = Change();
    std::erase_if(list, [](const Handler& old) { return old.owner.IsSet() && old.owner.IsOver(); });
    list.push_back(std::move(handler));
    return static_cast<Subscription>(lastId);
  }
  template <class Test>
  void RemoveLast(Test test) {
    if (!handlers) return;
    for (size_t i = handlers->size(); i-- > 0;) {
      if (!test((*handlers)[i])) continue;
      Handlers& list = Change();
      list.erase(list.begin() + std::ptrdiff_t(i));
      if (list.empty()) handlers.reset();
      return;
    }
  }

  std::shared_ptr<Handlers> handlers;
  uint64_t lastId = 0;
};
