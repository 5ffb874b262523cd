#pragma once

#include <memory>
#include <string>

#include "battle/sim/filter_condition.h"

// Filters that restrict a search for targets. The ID -1, which means "no entity", is only accepted by FilterNot. Some
// filters also accept units that have just died.
namespace App::Battle::Skills {

using Filter = std::shared_ptr<const FilterCondition>;  // Null accepts all entities.

// Accepts entities that can deal damage.
class FilterConditionAggresive : public FilterCondition {
public:
  bool Passes(int entity, const ComponentLookup& lookup) const override;
};

class FilterConditionMobile : public FilterCondition {
public:
  bool Passes(int entity, const ComponentLookup& lookup) const override;
};

class FilterIsRangedUnit : public FilterCondition {
public:
  bool Passes(int entity, const ComponentLookup& lookup) const override;
};

// Accepts units and summoners that have lost some of their health.
class FilterConditionWounded : public FilterCondition {
public:
  bool Passes(int entity, const ComponentLookup& lookup) const override;
};

class FilterUnitHealth : public FilterCondition {
public:
  // Accepts units with at most this fraction (0 to 1) of their full health.
  explicit FilterUnitHealth(float healthLevel) : healthLevel(healthLevel) {}
  bool Passes(int entity, const ComponentLookup& lookup) const override;

private:
  float healthLevel;
};

// Despite its name, accepts units that DO have an enemy unit in range. The perks in the game database rely on that.
class FilterNoEnemyInRange : public FilterCondition {
public:
  explicit FilterNoEnemyInRange(float rangeCoef) : rangeCoef(rangeCoef) {}  // Multiplied by the unit's own range.
  bool Passes(int entity, const ComponentLookup& lookup) const override;

private:
  float rangeCoef;
};

class FilterUnitIdMatches : public FilterCondition {
public:
  explicit FilterUnitIdMatches(std::string unitId) : Id(std::move(unitId)) {}
  bool Passes(int entity, const ComponentLookup& lookup) const override;

private:
  std::string Id;
};

class FilterAnd : public FilterCondition {
public:
  FilterAnd(Filter cond1, Filter cond2) : cond1(std::move(cond1)), cond2(std::move(cond2)) {}
  bool Passes(int entity, const ComponentLookup& lookup) const override {
    return cond1->Passes(entity, lookup) && cond2->Passes(entity, lookup);
  }

private:
  Filter cond1;
  Filter cond2;
};

class FilterNot : public FilterCondition {
public:
  explicit FilterNot(Filter cond) : cond(std::move(cond)) {}
  bool Passes(int entity, const ComponentLookup& lookup) const override { return !cond->Passes(entity, lookup); }

private:
  Filter cond;
};

inline const Filter unitOnly = std::make_shared<FilterUnitOnly>();
inline const Filter aggressive = std::make_shared<FilterConditionAggresive>();
inline const Filter mobile = std::make_shared<FilterConditionMobile>();
inline const Filter rangedUnit = std::make_shared<FilterIsRangedUnit>();
inline const Filter wounded = std::make_shared<FilterConditionWounded>();
inline const Filter projectileBlocker = std::make_shared<FilterProjectileBlocker>();

}  // namespace App::Battle::Skills
