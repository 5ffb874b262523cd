/*
 * Hands out entity IDs and keeps a bit mask of the components that each entity has. All mask
 * changes go through SetMask, which also updates the sets that Select has cached, so a processor
 * can hold on to its set instead of searching again. Component lists get their bit from
 * GetFreeMask when they are constructed.
 */
#include "battle/sim/ecs/entity_manager.h"

#include <fmt/format.h>

#include "battle/sim/ecs/component_list.h"

namespace Lib::ECS {

Filter Filter::CreateFilter(Lists included, Lists excluded) {
  Filter filter;
  for (const BaseComponentList& list : included) filter.IncludeMask |= list.Id;
  for (const BaseComponentList& list : excluded) filter.ExcludeMask |= list.Id;
  return filter;
}

EntityManager::EntityManager() {
  freeIds.reserve(EntityCapacity);
  for (int id = EntityCapacity - 1; id >= 0; id--) freeIds.push_back(id);  // The first entity gets the ID 0.
}

int EntityManager::CreateEntity() {
  if (freeIds.empty()) throw Error(fmt::format("Can't create another entity: all {} are in use.", EntityCapacity));
  int entity = freeIds.back();
  freeIds.pop_back();
  SetMask(entity, Alive);
  OnEntityCreated(entity);
  return entity;
}

void EntityManager::DeleteEntity(int entity) {
  if (!IsAlive(entity)) return;
  OnEntityDestroyed(entity);
  if (!IsAlive(entity)) return;  // A listener has already deleted it.
  SetMask(entity, 0);
  freeIds.push_back(entity);
}

const EntitySet& EntityManager::Select(Filter filter) {
  for (const auto& existing : selections) {
    if (existing->filter == filter) return existing->entities;
  }
  // The unique_ptr keeps the selection at a fixed address when the vector grows, because callers
  // and affectedSelections refer to it.
  Selection& selection = *selections.emplace_back(std::make_unique<Selection>(Selection{filter, {}}));
  for (int entity = 0; entity < EntityCapacity; entity++) {
    if (filter.Passes(masks[entity])) selection.entities.Add(entity);
  }
  // From now on, SetMask updates the selection whenever one of these bits changes.
  uint64_t relevantBits = filter.IncludeMask | filter.ExcludeMask;
  for (int bit = 0; bit < 64; bit++) {
    if (relevantBits >> bit & 1) affectedSelections[bit].push_back(&selection);
  }
  return selection.entities;
}

uint64_t EntityManager::GetFreeMask() {
  // Bit 0 marks living entities, so the lists get bits 1 to 62.
  if (lastMask == uint64_t{1} << 62) throw Error("Manager reached maximum number of supported components");
  lastMask <<= 1;
  return lastMask;
}

void EntityManager::SetMask(int entity, uint64_t mask) {
  uint64_t changedBits = masks[entity] ^ mask;
  masks[entity] = mask;
  while (changedBits != 0) {
    int bit = std::countr_zero(changedBits);
    changedBits &= changedBits - 1;  // Clears the bit that is being handled.
    // A selection is visited once for each of its bits that changed. The repetition is harmless:
    // the test uses the final mask, and a second Add or Remove changes nothing.
    for (Selection* selection : affectedSelections[bit]) {
      if (selection->filter.Passes(mask)) selection->entities.Add(entity);
      else selection->entities.Remove(entity);
    }
  }
}

}  // namespace Lib::ECS
