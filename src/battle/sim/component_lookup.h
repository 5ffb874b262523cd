#pragma once

#include <memory>
#include <string>

#include "battle/sim/components/lists.h"

namespace App::Battle {

class BattleLogic;
class DamageApplicator;
class DeathRecorder;
class EntityFactory;
class HealApplicator;
class HitCalculator;
class IVisualUnit;
class ManualTargetingTracker;
class StatusManager;
struct CharacterStats;
struct EffectStats;
struct GlobalBattleParams;

namespace Processors {
class CardProcessor;
class EffectProgressProcessor;
class MovingProcessor;
class SyncPvpProcessor;
class TargetMemoryProcessor;
}  // namespace Processors

namespace Skills {
class SkillLogic;
}

// Provides access to the components of all entities and to the services of one battle. The pointers to the services are
// set before the services are created. The constructor of a service can therefore store any of them, but may only use
// the services that BattleLogic::Rules creates before it.
class ComponentLookup {
public:
  explicit ComponentLookup(Lib::ECS::EntityManager& manager) : Manager(manager) {}

  int GetPlayer(CombatSide side) const;  // Returns the summoner of a side. For Neutral, returns the one on the right.
  bool IsCharacter(int entity) const { return Character.Has(entity); }
  // Also returns true for projectiles, cards and skill buttons, because they have the stats of a unit. Of all these
  // entities, only living units have Health.
  bool IsUnit(int entity) const { return Stats.Has(entity) && !Character.Has(entity); }
  bool IsProjectile(int entity) const { return Projectile.Has(entity); }
  bool IsSpell(int entity) const { return EffectStats.Has(entity); }
  std::string GetDescOfEntity(int entity) const;  // Returns a description for logs.

  Lib::ECS::EntityManager& Manager;

private:
  template <class T>
  using List = Lib::ECS::ComponentList<T>;

public:
  Components::AnimationComponentList Animation{Manager, "Animation"};
  List<int> Attacking{Manager, "Attacking"};  // Milliseconds until the attack hits.
  List<std::shared_ptr<CharacterStats>> Character{Manager, "Character"};
  Components::ChargingComponentList Charging{Manager, "Charging"};
  List<int> Health{Manager, "Health"};                           // An entity dies when it loses this component.
  Components::TimerComponentList Cooldown{Manager, "Cooldown"};  // Time until the unit makes its next decision.
  Components::TimerComponentList Idling{Manager, "Idling"};      // Time until the unit may attack again.
  List<std::shared_ptr<Battle::EffectStats>> EffectStats{Manager, "EffectStats"};
  List<Components::EffectProgress> EffectProgress{Manager, "EffectProgress"};
  List<Components::Movement> Moving{Manager, "Moving"};
  List<float> Position{Manager, "Position"};
  List<Components::Projectile> Projectile{Manager, "Projectile"};
  List<std::shared_ptr<UnitStats>> Stats{Manager, "Stats"};
  List<Components::Stunned> Stunned{Manager, "Stunned"};
  List<int> Target{Manager, "Target"};
  List<CombatSide> Team{Manager, "Team"};
  List<IVisualUnit*> Visual{Manager, "VisualPosition"};
  Components::ActiveSkillComponentList ActiveSkill{Manager, "Skill"};
  Components::StatusComponentList StatusSlow{Manager, "StatusSlow"};
  Components::StatusComponentList StatusFear{Manager, "StatusFear"};
  Components::StatusComponentList StatusBerserk{Manager, "StatusBerserk"};
  Components::StatusComponentList StatusDazed{Manager, "StatusDazed"};
  Components::StatusComponentList StatusHaste{Manager, "StatusHaste"};
  Components::StatusComponentList StatusInvulnerable{Manager, "StatusInvulnerable"};
  Components::StatusComponentList StatusUnstoppable{Manager, "StatusUnstoppable"};
  Components::StatusComponentList StatusPoison{Manager, "StatusPoison"};
  Components::StatusComponentList StatusPoisonImmunity{Manager, "StatusPoisonImmunity"};
  Components::StatusComponentList StatusZombie{Manager, "StatusZombie"};
  Components::StatusComponentList StatusMindControl{Manager, "StatusMindControl"};
  Components::StatusComponentList StatusChicken{Manager, "StatusChicken"};
  Lib::ECS::SmallComponentList<Components::KnockbackInfo> Knockback{Manager, "StatusKnockback"};
  Components::StatusComponentList StatusStealth{Manager, "StatusStealth"};
  Components::StatusComponentList StatusEnraged{Manager, "StatusEnraged"};
  Components::StatusComponentList StatusFrozen{Manager, "StatusFrozen"};
  Components::StatusComponentList StatusDecay{Manager, "StatusDecay"};
  Components::AuraComponentList Aura{Manager, "Aura"};
  Components::TimeComponentList Time{Manager, "Time"};

  std::shared_ptr<GlobalBattleParams> GlobalParams;
  BattleLogic* Logic = nullptr;
  Skills::SkillLogic* SkillLogic = nullptr;
  Battle::StatusManager* StatusManager = nullptr;
  Battle::DeathRecorder* DeathRecorder = nullptr;
  Battle::ManualTargetingTracker* TargetingTracker = nullptr;
  Battle::EntityFactory* Factory = nullptr;
  Battle::HitCalculator* HitCalculator = nullptr;
  Battle::DamageApplicator* DamageApplicator = nullptr;
  Battle::HealApplicator* HealApplicator = nullptr;
  Processors::TargetMemoryProcessor* TargetMemory = nullptr;
  Processors::MovingProcessor* Movement = nullptr;
  Processors::EffectProgressProcessor* EffectForwarder = nullptr;
  Processors::CardProcessor* Cards = nullptr;
  Processors::SyncPvpProcessor* Match = nullptr;  // Null except in a real-time match.
};

}  // namespace App::Battle
