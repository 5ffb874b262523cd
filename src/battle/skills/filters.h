#pragma once

#include <memory>
#include <string>

#include "battle/sim/filter_condition.h"

// Whom a search for targets takes. Nobody and the dead pass none of these but FilterUnitHealth.
namespace App::Battle::Skills {

using Filter = std::shared_ptr<const FilterCondition>;  // None takes everybody.

// Somebody who can hurt.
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

// A summoner can be wounded, too.
class FilterConditionWounded : public FilterCondition {
public:
  bool Passes(int entity, const ComponentLookup& lookup) const override;
};

class FilterUnitHealth : public FilterCondition {
public:
  explicit FilterUnitHealth(float healthLevel) : healthLevel(healthLevel) {}  // At most this share of the full health.
  bool Passes(int entity, const ComponentLookup& lookup) const override;

private:
  float healthLevel;
};

// In spite of its name it passes when a hostile unit IS in range: the perks of the database are written for that.
class FilterNoEnemyInRange : public FilterCondition {
public:
  explicit FilterNoEnemyInRange(float rangeCoef) : rangeCoef(rangeCoef) {}  // Times the unit's own range.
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
