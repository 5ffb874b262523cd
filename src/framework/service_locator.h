#pragma once

#include <functional>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/core/object.h"

namespace Kelvar {

// Finds third-party services, such as those for ads and analytics, by their interface. Belongs to the object "Game" in
// the first scene and exists for as long as the program runs. If it doesn't exist, no service is found.
class AGame : public Engine::Component {
public:
  static Ref<AGame> Instance();

  template <class T>
  static Ref<T> Service() {
    Ref<AGame> game = Instance();
    return game ? game->FindService<T>() : nullptr;
  }
  // Passes the service to `call`, either immediately or as soon as the service is registered. Waiting callbacks are
  // called in the order in which they were added.
  template <class T>
  static void WhenService(std::function<void(T& service)> call) {
    Ref<AGame> game = Instance();
    if (!game) return;
    if (Ref<T> service = game->FindService<T>()) return call(*service);
    game->waitingCalls[typeid(T)].push_back(
        [call = std::move(call)](void* service) { call(*static_cast<T*>(service)); });
  }

  // There is one service for each interface. A new one replaces the old one.
  template <class T>
  static void RegisterService(T& service, const Tracked& owner) {
    if (Ref<AGame> game = Instance()) game->Register(typeid(T), {&service, LifetimeToken(&owner)});
  }
  template <class T>
  static bool UnregisterService(T& service) {  // Returns false if it isn't the registered one.
    Ref<AGame> game = Instance();
    return game && game->Unregister(typeid(T), &service);
  }

  void Created() override;
  void Destroyed() override;

private:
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
};

// Base class for services that are components. They are registered as a T for as long as they exist.
template <class T>
class AService : public Engine::Component, public T {
public:
  void Created() override { AGame::RegisterService<T>(*this, *this); }
  void Destroyed() override { AGame::UnregisterService<T>(*this); }
};

// Base class for services that need time to initialise. They are registered only after that.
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
