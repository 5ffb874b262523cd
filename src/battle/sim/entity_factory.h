#pragma once

#include <string>

#include "battle/sim/component_lookup.h"
#include "battle/sim/ecs/scheduler.h"
#include "battle/sim/stats.h"
#include "battle/sim/visual.h"

namespace App::Battle {

// Creates all kinds of entities with their components and, if they are visible, their visuals. Throws if all entity IDs
// are in use, so check EntityManager::CanCreateUnit or CanCreateProjectile first. By default, new entities get the side
// and position of their owner or source.
//
// Listeners rely on the order in which components are added: Visual comes last, followed only by Animation.
class EntityFactory {
public:
  EntityFactory(ComponentLookup& lookup, const Lib::ECS::RunContext& clock, IBattleFactory& visuals)
      : lookup(lookup), clock(clock), visuals(visuals) {}

  int CreateCharacter(std::shared_ptr<CharacterStats> stats, float position, CombatSide side);
  int CreateUnitButton(std::shared_ptr<UnitStats> stats, int owner);  // Fully charged from the start.
  int CreateUnitSkillButton(std::shared_ptr<EffectStats> stats, int owner);

  // Creates a unit in front of its owner. If the unit has to be built, creates its builder instead.
  int CreateUnit(int owner, std::shared_ptr<UnitStats> stats, float posOffset = 0, bool skipSkills = false);
  int SpawnUnitAt(int owner, std::shared_ptr<UnitStats> stats, float pos);
  int CreateProjectile(int source, int target);

  // `target` is -1 if the effect has no target.
  int CreateEffect(int source, int target, std::shared_ptr<EffectStats> stats);
  int CreateEffect(CombatSide side, float pos, std::shared_ptr<EffectStats> stats);  // Sets Positional in `stats`.

private:
  int CreateBuilderUnit(int owner, const std::shared_ptr<UnitStats>& product);
  const std::shared_ptr<UnitStats>& GetBuilderStats(const UnitStats& product);
  int CreateUnitWithoutVisual(CombatSide side, const std::shared_ptr<UnitStats>& stats, float pos);
  void StartEffect(int entity, std::shared_ptr<EffectStats> stats);
  void AddUnitVisual(int entity, const UnitStats& stats, CombatSide side, float position, int level);
  void AddVisual(int entity, IVisualUnit& visual, CombatSide side, float position);
  float AdjustPos(float pos) const;
  float GetVisualPosition(int owner) const;  // Returns where the owner's new units appear on the screen.

  ComponentLookup& lookup;
  const Lib::ECS::RunContext& clock;
  IBattleFactory& visuals;
  // The stats of builders, by the ID of the unit that they build.
  Lib::DbDictionary<std::string, std::shared_ptr<UnitStats>> builders;
};

}  // namespace App::Battle
