#pragma once

#include <array>
#include <span>
#include <string>

#include "battle/sim/component_lookup.h"
#include "battle/sim/mission_record.h"
#include "battle/sim/processors/time_phases.h"
#include "battle/sim/stats.h"
#include "battle/sim/visual.h"

namespace App::Battle {

class EnergyTweaker;

// All that a running battle tells the rest of the game, in the pictures of those whom it concerns; a picture can be
// none. Positions are as seen on the screen unless they say "lane". It also decides how the battle ends.
class EventReporter {
public:
  EventReporter(ComponentLookup& lookup, EnergyTweaker& energy, Processors::TimePhaseProcessor& timePhases);

  static constexpr int MaxAoECastTargets = 10;

  // The end. The battle itself hears of it first.
  Event<MissionRecord&> OnVictory;
  Event<MissionRecord&> OnLoss;
  Event<MissionRecord&> OnDraw;
  Event<MissionRecord&> OnQuit;
  Event<> OnDisconnected;
  Event<const std::string&> OnCanceled;  // The text that says why.

  Event<IVisualUnit*, IVisualUnit*> OnUnitCreated;  // Unit, its summoner.
  Event<IVisualUnit*> OnCharacterCreated;
  Event<IVisualUnit*> OnProjectileCreated;
  Event<IVisualUnit*> OnEntityDestroyed;
  Event<IVisualUnit*> OnUnitDying;
  Event<IVisualUnit*> OnUnitOutOfBounds;
  Event<IVisualUnit*, CombatSide> OnTeamSwitched;
  Event<IVisualUnit*, float> OnUnitTimeSpeedChanged;  // How fast its animation plays.

  Event<IVisualUnit*, IVisualUnit*> OnUnitAttacking;  // Attacker, target.
  Event<IVisualUnit*, IVisualUnit*> OnHit;
  Event<IVisualUnit*, float> OnSplashHit;  // Attacker, where it aimed.
  Event<IVisualUnit*, int> OnUnitDamaged;
  Event<IVisualUnit*, int> OnUnitCriticallyDamaged;
  Event<IVisualUnit*> OnUnitHealed;
  Event<const std::string&, const std::string&, int> OnUnitKilledUnit;  // Attacker's id, target's id, attacker.
  Event<int, int, int> OnDamageCounterChange;                           // Amount, total, tier.
  Event<int> OnHunterCounterChange;
  Event<IVisualUnit*, int> OnScoreIncreased;
  Event<CombatSide, int, bool> OnCrownsChanged;  // Side, crowns, whether the sides are flipped.

  Event<IVisualUnit*, IVisualUnit*, const EffectStats&> OnEffectStarted;  // Summoner, target.
  Event<IVisualUnit*, IVisualUnit*, const EffectStats&> OnEffectEnded;
  Event<IVisualUnit*, IVisualUnit*, const EffectStats&, const Components::EffectProgress&> OnEffectProgressed;
  Event<int, float, const EffectStats&> OnPositionalEffectStarted;  // Effect, position.
  Event<int, float, const EffectStats&> OnPositionalEffectMoved;
  Event<int, const EffectStats&> OnPositionalEffectEnded;
  Event<const std::string&, IVisualUnit*, std::span<IVisualUnit* const>> OnUnitCast;  // Effect, caster, targets.
  // Perk, when, whose, the other one.
  Event<const std::string&, Skills::SkillEvents, IVisualUnit*, IVisualUnit*> OnPerkActed;
  Event<int> OnManualTargettingEffectStarted;  // Button.
  Event<int> OnManualTargettingTriggered;
  Event<> OnManualTargettingEffectStopped;

  Event<IVisualUnit*, UnitStatuses, float, int> OnStatusApplied;  // Unit, status, factor, milliseconds left.
  Event<IVisualUnit*, UnitStatuses> OnStatusRemoved;
  Event<IVisualUnit*, AuraTypes, UnitStatuses, float> OnAuraAdded;  // Its range.
  Event<IVisualUnit*, AuraTypes, UnitStatuses> OnAuraRemoved;
  Event<IVisualUnit*, const std::string&> OnPerkButtonAdded;
  Event<IVisualUnit*> OnPerkButtonRemoved;

  // "Player" is the left summoner here, whoever sits at the device.
  Event<> OnPlayerEnergyFull;
  Event<> OnPlayerOverchargeOn;
  Event<> OnPlayerOverchargeOff;
  Event<int> OnPlayerNonLinearEnergyStageChange;
  Event<const std::string&, float> OnPlayerSkillUsed;  // Spell, lane position.
  Event<const std::string&, float> OnEnemySkillUsed;
  Event<IVisualUnit*, int> OnAIStateMachineChanged;
  Event<int, const std::string&> OnTaunt;   // Summoner, taunt.
  Event<const std::string&> OnSpellCasted;  // The picture of the card that was aimed.

  void SkillUsed(int source, const std::string& type, float pos);
  void PerkButtonAdded(int entity, const std::string& perkId);
  void PerkButtonRemoved(int entity);
  void RaiseOnWin();  // These three record nothing.
  void RaiseOnLoss();
  void RaiseOnQuit();
  int GetOwner(int entity) const;  // The summoner of its side; -1 for what is neutral.

private:
  IVisualUnit* VisualOf(int entity) const;  // None of effects, of cards and of nobody.
  float ToViewPosition(float pos) const;    // Mirrored for the user on the right.

  void VisualAdded(int entity);
  void UnitAttacking(int entity);
  void Hit(int attacker, int target);
  void UnitDamaged(int entity, int amount);
  void UnitCriticallyDamaged(int entity, int amount);
  void UnitHealed(int entity);
  void ShowHealth(int entity);
  void StatusApplied(int entity, UnitStatuses status);
  void StatusRemoved(int entity, UnitStatuses status);
  void AuraAdded(int entity, int index);
  void AuraRemoved(int entity);
  void UpdateTimeScale(int entity, Components::Times times);
  void SwitchTeam(int entity);

  bool IsAttached(int effect) const;  // Else it is shown where it is.
  void EffectAdded(int effect);
  void EffectMoved(int effect, float pos, const EffectStats& stats);
  void EffectStopped(int effect, int target, const EffectStats& stats);
  void UnitCastAoE(const std::string& effect, int source, const Lib::ECS::EntityList& targets);

  // How the battle ends. The first end counts.
  void HealthRemoved(int entity);
  void TimePhaseChanged(TimePhases phase);
  void RecordDamage(int entity, int amount);
  void CountCrowns(int summoner);

  ComponentLookup& lookup;
};

}  // namespace App::Battle
