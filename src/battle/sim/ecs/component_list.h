#pragma once

#include <array>
#include <string_view>

#include "base/event.h"
#include "battle/sim/ecs/entity_manager.h"

namespace Lib::ECS {

// One kind of thing that an entity can have: a place on the lane, health, a target. Owns one bit of the entities'
// masks and tells who gains the component and who loses it.
class BaseComponentList {
public:
  BaseComponentList(EntityManager& manager, std::string_view name);
  BaseComponentList(const BaseComponentList&) = delete;

  bool Has(int entity) const { return manager.EntityHas(entity, Id); }

  const std::string_view Name;
  const uint64_t Id;
  Event<int> OnAdded;    // Also when the entity had it before.
  Event<int> OnRemoved;  // The value is still readable.

protected:
  void SetBit(int entity);
  void Added(int entity);  // SetBit, then OnAdded.
  void Removed(int entity);
  [[noreturn]] void ThrowMissing(int entity) const;

  EntityManager& manager;
};

// The components of all entities, one place for each. A value outlives its removal, until it is overwritten.
template <class T>
class ComponentList : public BaseComponentList {
public:
  using BaseComponentList::BaseComponentList;

  T& operator[](int entity) {
    if (unsigned(entity) >= EntityCapacity) ThrowMissing(entity);
    return components[size_t(entity)];
  }
  const T& operator[](int entity) const { return const_cast<ComponentList&>(*this)[entity]; }

  void AddComponent(int entity, T value) {
    (*this)[entity] = std::move(value);
    Added(entity);
  }
  void RemoveComponent(int entity) { Removed(entity); }

private:
  std::array<T, EntityCapacity> components{};
};

// For what few entities have: statuses, auras, a push. Here a value is gone with its component, and reading none is
// an error; only the death of an entity leaves it in place.
template <class T>
class SmallComponentList : public BaseComponentList {
public:
  using BaseComponentList::BaseComponentList;

  T& operator[](int entity) {
    if (unsigned(entity) >= EntityCapacity || !entries.Has(entity)) ThrowMissing(entity);
    return components[size_t(entity)];
  }
  const T& operator[](int entity) const { return const_cast<SmallComponentList&>(*this)[entity]; }

  void AddComponent(int entity, T value) {
    Store(entity, std::move(value));
    Added(entity);
  }
  void RemoveComponent(int entity) {
    Removed(entity);
    if (!Has(entity)) entries.Remove(entity);  // A listener may have given it back.
  }

protected:
  void Store(int entity, T value) {
    if (unsigned(entity) >= EntityCapacity) ThrowMissing(entity);
    entries.Add(entity);
    components[size_t(entity)] = std::move(value);
  }

private:
  EntitySet entries;
  std::array<T, EntityCapacity> components{};
};

}  // namespace Lib::ECS
