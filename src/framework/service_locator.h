#pragma once

#include <algorithm>
#include <functional>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/event.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"

namespace Kelvar {

// Service locator: finds third-party services, such as ads and analytics, by their interface. Also raises signals and
// runs callbacks at the end of the frame. Attached to the "Game" object in the first scene, and kept when the scene
// changes. If there is no instance, no services are found and no callbacks are called.
class AGame : public Engine::Component {
public:
  static Ref<AGame> Instance();

  template <class T>
  static Ref<T> Service() {
    Ref<AGame> game = Instance();
    return game ? game->FindService<T>() : nullptr;
  }
  // Calls `call` with the service, either immediately or as soon as the service is registered. Pending callbacks are
  // called in the order they were added.
  template <class T>
  static void WhenService(std::function<void(T& service)> call) {
    Ref<AGame> game = Instance();
    if (!game) return;
    if (Ref<T> service = game->FindService<T>()) return call(*service);
    game->waitingCalls[typeid(T)].push_back(
        [call = std::move(call)](void* service) { call(*static_cast<T*>(service)); });
  }

  // Each interface T has only one service: registering another one replaces it.
  template <class T>
  static void RegisterService(T& service, const Tracked& owner) {
    if (Ref<AGame> game = Instance()) game->Register(typeid(T), {&service, LifetimeToken(&owner)});
  }
  template <class T>
  static bool UnregisterService(T& service) {  // Returns false if `service` isn't registered.
    Ref<AGame> game = Instance();
    return game && game->Unregister(typeid(T), &service);
  }

  // Raises the signal once after this frame has been drawn, no matter how often it was added. Objects whose data can
  // change several times per frame use this to notify their listeners only once. `owner` is the object that contains
  // the signal. If it is destroyed before the end of the frame, the signal isn't raised.
  static void AddEOFSignal(Event<>& signal, const Tracked& owner);
  static bool RemoveEOFSignal(Event<>& signal);  // Returns false if the signal isn't pending.
  static bool ContainsEOFSignal(Event<>& signal);

  // Like the functions above, but for methods: AddEOFCallback<&Hud::Refresh>(hud). If a method is added with different
  // values of `linkedObject`, it is called once for each of them. To find or remove a callback, pass the same
  // `linkedObject` as when it was added.
  template <auto Method, class T>
  static void AddEOFCallback(T* target, const Tracked* linkedObject = nullptr) {
    if (Ref<AGame> game = Instance()) game->AddEOFCall(game->eofCallbacks, MakeEOFCall<Method>(target, linkedObject));
  }
  template <auto Method, class T>
  static bool RemoveEOFCallback(T* target, const Tracked* linkedObject = nullptr) {
    Ref<AGame> game = Instance();
    return game && RemoveEOFCall(game->eofCallbacks, MakeEOFCall<Method>(target, linkedObject));
  }
  template <auto Method, class T>
  static bool ContainsEOFCallback(T* target, const Tracked* linkedObject = nullptr) {
    Ref<AGame> game = Instance();
    return game && std::ranges::count(game->eofCallbacks, MakeEOFCall<Method>(target, linkedObject)) > 0;
  }

  void Created() override;
  void Destroyed() override;

private:
  // A pending signal or callback.
  struct EOFCall {
    void* target = nullptr;
    void (*call)(void* target) = nullptr;  // Null if the call was removed.
    LifetimeToken linkedObject;
    LifetimeToken owner;  // If set, the call is skipped after this object has been destroyed.
    bool operator==(const EOFCall& other) const {
      return target == other.target && call == other.call && linkedObject == other.linkedObject;
    }
  };
  template <auto Method, class T>
  static EOFCall MakeEOFCall(T* target, const Tracked* linkedObject) {
    EOFCall call{.target = target,
                 .call = [](void* object) { (static_cast<T*>(object)->*Method)(); },
                 .linkedObject = LifetimeToken(linkedObject)};
    if constexpr (std::is_base_of_v<Tracked, T>) call.owner = LifetimeToken(target);
    return call;
  }
  static EOFCall MakeEOFCall(Event<>& signal);
  void AddEOFCall(std::vector<EOFCall>& calls, const EOFCall& call);
  static bool RemoveEOFCall(std::vector<EOFCall>& calls, const EOFCall& call);
  static void RunEOFCalls(std::vector<EOFCall>& calls);
  Engine::Coroutine RunAtEndOfFrame();

  struct Entry {
    void* service = nullptr;
    LifetimeToken lifetime;
  };
  template <class T>
  Ref<T> FindService() const {
    auto found = services.find(typeid(T));
    if (found == services.end()) return nullptr;
    const Entry& entry = found->second;
    return entry.lifetime.IsOver() ? nullptr : Ref<T>(static_cast<T*>(entry.service), entry.lifetime);
  }
  void Register(std::type_index type, Entry entry);
  bool Unregister(std::type_index type, void* service);

  std::unordered_map<std::type_index, Entry> services;
  std::unordered_map<std::type_index, std::vector<std::function<void(void* service)>>> waitingCalls;
  std::vector<EOFCall> eofSignals;
  std::vector<EOFCall> eofCallbacks;
  Engine::CoroutineHandle endOfFrameRoutine;
};

// Base class for services that are components. The service is registered under the interface T while it exists.
template <class T>
class AService : public Engine::Component, public T {
public:
  void Created() override { AGame::RegisterService<T>(*this, *this); }
  void Destroyed() override { AGame::UnregisterService<T>(*this); }
};

// Base class for services with asynchronous initialisation. The service is registered once it has been initialised.
template <class T>
class AServiceManager : public Engine::Component, public T {
public:
  bool RegInGlobalManager = true;
  bool MoveUnderGlobalManager = true;
  bool Initialized = false;
  FIELDS(RegInGlobalManager, MoveUnderGlobalManager)

  virtual void Initialize(std::function<void()> onInitialized) { onInitialized(); }

  void Created() override {
    Ref<AGame> game = AGame::Instance();
    if (MoveUnderGlobalManager && game) Owner()->SetParent(game->Owner());
    Initialize([self = Ref<AServiceManager>(this)] {
      if (!self) return;
      if (self->RegInGlobalManager) AGame::RegisterService<T>(*self, *self);
      self->Initialized = true;
    });
  }
  void Destroyed() override { AGame::UnregisterService<T>(*this); }
};

}  // namespace Kelvar
