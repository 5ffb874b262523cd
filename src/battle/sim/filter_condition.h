/*
 * Conditions that a search for targets applies to each candidate, without any state of their own.
 */
#pragma once

#include "battle/sim/component_lookup.h"
#include "battle/sim/stats.h"

namespace App::Battle::Skills {

// Restricts a search for targets.
class FilterCondition {
public:
  virtual ~FilterCondition() = default;
  virtual bool Passes(int entity, const ComponentLookup& lookup) const = 0;
};

class FilterUnitOnly : public FilterCondition {
public:
  bool Passes(int entity, const ComponentLookup& lookup) const override { return lookup.IsUnit(entity); }
};

class FilterProjectileBlocker : public FilterCondition {
public:
  bool Passes(int entity, const ComponentLookup& lookup) const override {
    // The order matters: Stats is only looked up once the entity is known to be a unit.
    return lookup.IsUnit(entity) && lookup.Stats[entity]->ProjectileBlocker;
  }
};

}  // namespace App::Battle::Skills
