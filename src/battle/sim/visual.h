#pragma once

#include "battle/sim/components/records.h"

namespace App::Battle {

struct CharacterStats;

// The visible form of an entity, updated by the simulation and drawn by the view. If this device's user is the summoner
// on the right, the view is mirrored and the sides are swapped.
class IVisualUnit {
public:
  virtual void SetTeam(CombatSide side) = 0;  // Always Player for the user's own units.
  virtual void SetAnimationState(AnimationStates state) = 0;

  int Id = -1;         // The ID of the entity. Set by IBattleFactory.
  float Position = 0;  // On the lane as the user sees it. Updated every simulation step until the battle is over.
  // True while the unit faces backwards to attack an opponent behind it, such as a runner. Updated like Position.
  bool IsTurnedBack = false;
  int Health = 0;
  int MaxHealth = 0;
  int Level = 0;

protected:
  ~IVisualUnit() = default;
};

// Creates and owns the visuals of units, summoners and projectiles. A visual must not be deleted before the battle is
// destroyed, not even after EventReporter::OnEntityDestroyed, because the battle may still have a pointer to it.
class IBattleFactory {
public:
  virtual IVisualUnit& CreateUnit(const UnitStats& stats, int unitId, CombatSide side) = 0;
  virtual IVisualUnit& CreateProjectile(IVisualUnit& attacker, IVisualUnit& target, int projectileId) = 0;
  virtual IVisualUnit& CreateCharacter(const CharacterStats& stats, int charId) = 0;

protected:
  ~IBattleFactory() = default;
};

}  // namespace App::Battle
