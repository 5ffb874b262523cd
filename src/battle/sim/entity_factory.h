#pragma once

#include <string>

#include "battle/sim/component_lookup.h"
#include "battle/sim/ecs/scheduler.h"
#include "battle/sim/stats.h"
#include "battle/sim/visual.h"

namespace App::Battle {

// Makes everything that exists in a battle, with its picture where it has one. Ask EntityManager::CanCreateUnit or
// CanCreateProjectile first: without a free number this is an error. The owner gives its side and its place.
//
// The order in which components are added is part of what listeners rely on: Visual comes last but for Animation.
class EntityFactory {
public:
  EntityFactory(ComponentLookup& lookup, const Lib::ECS::RunContext& clock, IBattleFactory& visuals)
      : lookup(lookup), clock(clock), visuals(visuals) {}

  int CreateCharacter(std::shared_ptr<CharacterStats> stats, float position, CombatSide side);
  int CreateUnitButton(std::shared_ptr<UnitStats> stats, int owner);  // Ready from the start.
  int CreateUnitSkillButton(std::shared_ptr<EffectStats> stats, int owner);

  // In front of its owner. What a builder puts up comes as the builder first.
  int CreateUnit(int owner, std::shared_ptr<UnitStats> stats, float posOffset = 0, bool skipSkills = false);
  int SpawnUnitAt(int owner, std::shared_ptr<UnitStats> stats, float pos);
  int CreateProjectile(int source, int target);

  int CreateEffect(int source, int target, std::shared_ptr<EffectStats> stats);      // Target -1: on nobody.
  int CreateEffect(CombatSide side, float pos, std::shared_ptr<EffectStats> stats);  // Marks the stats as Positional.

private:
  int CreateBuilderUnit(int owner, const std::shared_ptr<UnitStats>& product);
  const std::shared_ptr<UnitStats>& GetBuilderStats(const UnitStats& product);
  int CreateLogicUnit(CombatSide side, const std::shared_ptr<UnitStats>& stats, float pos);
  void StartEffect(int entity, std::shared_ptr<EffectStats> stats);
  void ShowUnit(int entity, const UnitStats& stats, CombatSide side, float position, int level);
  void Show(int entity, IVisualUnit& visual, CombatSide side, float position);
  float AdjustPos(float pos) const;
  float GetVisualPosition(int owner) const;  // Where what comes out of the owner is seen first.

  ComponentLookup& lookup;
  const Lib::ECS::RunContext& clock;
  IBattleFactory& visuals;
  Lib::DbDictionary<std::string, std::shared_ptr<UnitStats>> builders;  // By what they put up.
};

}  // namespace App::Battle
