#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <vector>

#include "base/event.h"
#include "battle/sim/ecs/entity_set.h"

namespace Lib::ECS {

class BaseComponentList;

// Which entities a rule is about: those that have all of the included components and none of the excluded ones.
struct Filter {
  using Lists = std::initializer_list<std::reference_wrapper<const BaseComponentList>>;
  static Filter CreateFilter(Lists included, Lists excluded = {});

  bool Passes(uint64_t mask) const { return (mask & (IncludeMask | ExcludeMask)) == IncludeMask; }
  bool operator==(const Filter&) const = default;

  uint64_t IncludeMask = 1;
  uint64_t ExcludeMask = 0;
};

// Everything that exists in one battle: an entity is a number and the set of components that it has. Numbers come
// back into use at once, the last one given back first, so that two runs of a battle name everything alike.
class EntityManager {
public:
  EntityManager();
  EntityManager(const EntityManager&) = delete;

  int CreateEntity();
  void DeleteEntity(int entity);  // Its components stay readable until the next owner of the number overwrites them.
  bool CanCreateUnit() const { return freeIds.size() > 60; }
  bool CanCreateProjectile() const { return freeIds.size() > 10; }
  bool CanCreateEntity() const { return !freeIds.empty(); }

  // Of no entity (-1) this is never true.
  bool EntityHas(int entity, uint64_t components) const {
    return unsigned(entity) < EntityCapacity && (masks[entity] & components) == components;
  }
  bool IsAlive(int entity) const { return EntityHas(entity, Alive); }

  // All entities that pass the filter, now and from now on: the set keeps itself up to date.
  const EntitySet& Select(Filter filter);

  Event<int> OnEntityCreated;
  Event<int> OnEntityDestroyed;  // Still with all its components.

private:
  friend class BaseComponentList;
  static constexpr uint64_t Alive = 1;
  struct Selection {
    Filter filter;
    EntitySet entities;
  };
  uint64_t GetFreeMask();  // One bit for each component list, 62 at most.
  void AddComponent(int entity, uint64_t component) { SetMask(entity, masks[entity] | component); }
  void RemoveComponent(int entity, uint64_t component) { SetMask(entity, masks[entity] & ~component); }
  void SetMask(int entity, uint64_t mask);

  uint64_t masks[EntityCapacity] = {};
  std::vector<int> freeIds;
  uint64_t lastMask = Alive;
  std::vector<std::unique_ptr<Selection>> selections;
  std::vector<Selection*> watchers[64];  // Of each component: the selections that it decides about.
};

}  // namespace Lib::ECS
