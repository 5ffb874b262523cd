#pragma once

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <vector>

#include "base/event.h"
#include "battle/sim/ecs/entity_set.h"

namespace Lib::ECS {

class BaseComponentList;

// Selects the entities that have all of the included components and none of the excluded ones.
struct Filter {
  using Lists = std::initializer_list<std::reference_wrapper<const BaseComponentList>>;
  static Filter CreateFilter(Lists included, Lists excluded = {});

  bool Passes(uint64_t mask) const { return (mask & (IncludeMask | ExcludeMask)) == IncludeMask; }
  bool operator==(const Filter&) const = default;

  uint64_t IncludeMask = 1;  // The lowest bit is set for all living entities.
  uint64_t ExcludeMask = 0;
};

// Manages all entities in a battle. An entity is an ID with a set of components. IDs are assigned deterministically: a
// new entity gets the ID that was freed last.
class EntityManager {
public:
  EntityManager();
  EntityManager(const EntityManager&) = delete;

  int CreateEntity();
  void DeleteEntity(int entity);  // Its components can still be read until a new entity reuses the ID.
  // CanCreateUnit leaves some IDs for projectiles and effects, and CanCreateProjectile leaves some for effects.
  bool CanCreateUnit() const { return freeIds.size() > 60; }
  bool CanCreateProjectile() const { return freeIds.size() > 10; }
  bool CanCreateEntity() const { return !freeIds.empty(); }

  // Returns false for -1, which means "no entity".
  bool EntityHas(int entity, uint64_t components) const {
    return unsigned(entity) < EntityCapacity && (masks[entity] & components) == components;
  }
  bool IsAlive(int entity) const { return EntityHas(entity, Alive); }

  // Returns all entities that pass the filter. The returned set is updated whenever entities change.
  const EntitySet& Select(Filter filter);

  Event<int> OnEntityCreated;
  Event<int> OnEntityDestroyed;  // Raised while the entity still has all its components.

private:
  friend class BaseComponentList;
  static constexpr uint64_t Alive = 1;
  struct Selection {
    Filter filter;
    EntitySet entities;
  };
  uint64_t GetFreeMask();  // Returns an unused bit for a new component list. Throws after 62 lists.
  void AddComponent(int entity, uint64_t component) { SetMask(entity, masks[entity] | component); }
  void RemoveComponent(int entity, uint64_t component) { SetMask(entity, masks[entity] & ~component); }
  void SetMask(int entity, uint64_t mask);

  uint64_t masks[EntityCapacity] = {};
  std::vector<int> freeIds;
  uint64_t lastMask = Alive;
  std::vector<std::unique_ptr<Selection>> selections;
  std::vector<Selection*> affectedSelections[64];  // For each component's bit, the selections whose filter contains it.
};

}  // namespace Lib::ECS
