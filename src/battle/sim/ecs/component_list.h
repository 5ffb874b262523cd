#pragma once

#include <array>
#include <string_view>

#include "base/event.h"
#include "battle/sim/ecs/entity_manager.h"

namespace Lib::ECS {

// Base class for component lists. Each list stores one type of component, such as the positions, health or targets of
// entities. It owns one bit in each entity's mask, and raises events when a component is added or removed, but not when
// its entity is deleted.
class BaseComponentList {
public:
  BaseComponentList(EntityManager& manager, std::string_view name);
  BaseComponentList(const BaseComponentList&) = delete;

  bool Has(int entity) const { return manager.EntityHas(entity, Id); }

  const std::string_view Name;
  const uint64_t Id;
  Event<int> OnAdded;    // Also raised if the entity already had the component.
  Event<int> OnRemoved;  // Listeners can still read the value. Also raised if the entity didn't have the component.

protected:
  void SetBit(int entity);
  void MarkAdded(int entity);  // Calls SetBit and raises OnAdded.
  void MarkRemoved(int entity);
  [[noreturn]] void ThrowMissing(int entity) const;

  EntityManager& manager;
};

// A component list with a slot for each entity. A removed component keeps its value until it is overwritten.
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
    MarkAdded(entity);
  }
  void RemoveComponent(int entity) { MarkRemoved(entity); }

private:
  std::array<T, EntityCapacity> components{};
};

// A component list for data that few entities have, such as statuses and auras. Unlike ComponentList, throws if a
// removed component is read. The components of a deleted entity can still be read.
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
    MarkAdded(entity);
  }
  void RemoveComponent(int entity) {
    MarkRemoved(entity);
    if (!Has(entity)) entries.Remove(entity);  // A listener may have added it again.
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
