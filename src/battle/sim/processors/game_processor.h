/*
 * Gives processors their entity filter and shared access to the battle's components.
 */
#pragma once

#include "battle/sim/component_lookup.h"
#include "battle/sim/ecs/scheduler.h"

namespace App::Battle::Processors {

using Lib::ECS::EntitySet;
using Lib::ECS::RunContext;

// Base class for the processors of a battle.
class GameProcessor : public Lib::ECS::BaseProcessor {
protected:
  using Lists = Lib::ECS::Filter::Lists;
  // Only a reference to the lookup is kept, so it must outlive the processor.
  GameProcessor(ComponentLookup& lookup, Lists included, Lists excluded = {})
      : BaseProcessor(lookup.Manager, Lib::ECS::Filter::CreateFilter(included, excluded)), Lookup(lookup) {}
  ComponentLookup& Lookup;
};

}  // namespace App::Battle::Processors
