#pragma once

#include "battle/sim/components/records.h"

namespace App::Battle {

struct CharacterStats;

// How an entity looks from inside the battle. The battle writes, the picture follows.
class IVisualUnit {
public:
  virtual void SetTeam(CombatSide side) = 0;  // As seen on the screen.
  virtual void SetAnimationState(AnimationStates state) = 0;

  int Id = -1;         // The entity. Set by who makes the visual.
  float Position = 0;  // On the lane as seen on the screen. Written with every step until the battle is over.
  int Health = 0;
  int MaxHealth = 0;
  int Level = 0;

protected:
  ~IVisualUnit() = default;
};

// Makes the pictures of units, summoners and shots. They are its own and must stay until the battle is gone, also after
// EventReporter::OnEntityDestroyed: the battle may still hold one that it no longer uses.
class IBattleFactory {
public:
  virtual IVisualUnit& CreateUnit(const UnitStats& stats, int unitId, CombatSide team) = 0;
  virtual IVisualUnit& CreateProjectile(IVisualUnit& attacker, IVisualUnit& target, int projectileId) = 0;
  virtual IVisualUnit& CreateCharacter(const CharacterStats& stats, int charId) = 0;

protected:
  ~IBattleFactory() = default;
};

}  // namespace App::Battle
