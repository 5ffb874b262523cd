/*
 * Keeps a component's bit in the entity's mask in step with the events that announce its arrival
 * and removal.
 */
#include "battle/sim/ecs/component_list.h"

#include <fmt/format.h>

namespace Lib::ECS {

BaseComponentList::BaseComponentList(EntityManager& manager, std::string_view name)
    : Name(name), Id(manager.GetFreeMask()), manager(manager) {}

void BaseComponentList::SetBit(int entity) { manager.AddComponent(entity, Id); }

void BaseComponentList::MarkAdded(int entity) {
  SetBit(entity);
  OnAdded(entity);
}

void BaseComponentList::MarkRemoved(int entity) {
  // The manager indexes its masks without a check, so an ID such as -1 must be stopped here.
  if (unsigned(entity) >= EntityCapacity) ThrowMissing(entity);
  manager.RemoveComponent(entity, Id);
  OnRemoved(entity);
}

void BaseComponentList::ThrowMissing(int entity) const {
  throw Error(fmt::format("Entity {} has no component \"{}\".", entity, Name));
}

}  // namespace Lib::ECS
