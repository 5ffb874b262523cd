#pragma once

#include <functional>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/core/object.h"

namespace Kelvar {

// Where the services of the advertising, analytics and recording houses are found by their interface. It stands on the
// object "Game" of the first scene and lives as long as the program. When it has gone, every question is answered
// with none.
class AGame : public Engine::Component {
public:
  static Ref<AGame> Instance();

  template <class T>
  static Ref<T> Service() {
    Ref<AGame> game = Instance();
    return game ? game->Registered<T>() : nullptr;
  }
  // Calls with the service: at once when it is there, else when it comes, in the order of asking.
  template <class T>
  static void WhenService(std::function<void(T& service)> call) {
    Ref<AGame> game = Instance();
    if (!game) return;
    if (Ref<T> service = game->Registered<T>()) return call(*service);
    game->waiting[typeid(T)].push_back([call = std::move(call)](void* service) { call(*static_cast<T*>(service)); });
  }

  // One for each interface; a new one takes the place of the old.
  template <class T>
  static void RegisterService(T& service, const Tracked& owner) {
    if (Ref<AGame> game = Instance()) game->Register(typeid(T), {&service, LifetimeToken(&owner)});
  }
  template <class T>
  static bool UnregisterService(T& service) {  // False when it isn't the registered one.
    Ref<AGame> game = Instance();
    return game && game->Unregister(typeid(T), &service);
  }

  void Created() override;
  void Destroyed() override;

private:
  struct Entry {
    void* service = nullptr;
    LifetimeToken life;
  };
  template <class T>
  Ref<T> Registered() const {
    auto found = services.find(typeid(T));
    return found == services.end() || found->second.life.IsOver()
               ? nullptr
               : Ref<T>(static_cast<T*>(found->second.service), found->second.life);
  }
  void Register(std::type_index type, Entry entry);
  bool Unregister(std::type_index type, void* service);

  std::unordered_map<std::type_index, Entry> services;
  std::unordered_map<std::type_index, std::vector<std::function<void(void* service)>>> waiting;
};

// A service that is a component: found as a T from its creation to its end.
template <class T>
class AService : public Engine::Component, public T {
public:
  void Created() override { AGame::RegisterService<T>(*this, *this); }
  void Destroyed() override { AGame::UnregisterService<T>(*this); }
};

// A service that may take its time to get ready, and only then can be found.
template <class T>
class AServiceManager : public Engine::Component, public T {
public:
  bool RegInGlobalManager = true;
  bool MoveUnderGlobalManager = true;
  bool Initialized = false;
  FIELDS(RegInGlobalManager, MoveUnderGlobalManager)

  virtual void Initialize(std::function<void()> initialized) { initialized(); }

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
