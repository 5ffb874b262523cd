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

// Notifies the rest of the game of everything that happens in a battle. Most events identify entities by their visuals,
// which can be null. Positions are mirrored if this device's user is the summoner on the right, unless a comment says
// "lane position". This class also determines the outcome of the battle.
//
// The comments after the events list their arguments.
class EventReporter {
public:
  EventReporter(ComponentLookup& lookup, EnergyTweaker& energy, Processors::TimePhaseProcessor& timePhases);

  static constexpr int MaxAoECastTargets = 10;

  // Raised at the end of the battle. BattleLogic is the first listener to OnVictory, OnLoss and OnDraw.
  Event<MissionRecord&> OnVictory;
  Event<MissionRecord&> OnLoss;
  Event<MissionRecord&> OnDraw;
  Event<MissionRecord&> OnQuit;
  Event<> OnDisconnected;
  Event<const std::string&> OnCanceled;  // The text key of the reason.

  Event<IVisualUnit*, IVisualUnit*> OnUnitCreated;  // Unit, its summoner.
  Event<IVisualUnit*> OnCharacterCreated;
  Event<IVisualUnit*> OnProjectileCreated;
  Event<IVisualUnit*> OnEntityDestroyed;
  Event<IVisualUnit*> OnUnitDying;
  Event<IVisualUnit*> OnUnitOutOfBounds;
  Event<IVisualUnit*, CombatSide> OnTeamSwitched;     // Unit, its new side in the simulation.
  Event<IVisualUnit*, float> OnUnitTimeSpeedChanged;  // Unit, animation speed.

  Event<IVisualUnit*, IVisualUnit*> OnUnitAttacking;  // Attacker, target.
  Event<IVisualUnit*, IVisualUnit*> OnHit;
  Event<IVisualUnit*, float> OnSplashHit;  // Attacker, target position.
  Event<IVisualUnit*, int> OnUnitDamaged;
  Event<IVisualUnit*, int> OnUnitCriticallyDamaged;
  Event<IVisualUnit*> OnUnitHealed;
  Event<IVisualUnit*, float> OnEnergyForDamage;                         // Summoner, energy gained for lost health.
  Event<const std::string&, const std::string&, int> OnUnitKilledUnit;  // Killer's ID, victim's ID, killer.
  Event<int, int, int> OnDamageCounterChange;  // New damage, total damage, index of the current tier.
  Event<int> OnHunterCounterChange;
  Event<IVisualUnit*, int> OnScoreIncreased;
  Event<CombatSide, int, bool> OnCrownsChanged;  // Side, crowns, FlippedSides.

  Event<IVisualUnit*, IVisualUnit*, const EffectStats&> OnEffectStarted;  // Summoner, target.
  // The first argument of the next two events is always null, and the second one is the target.
  Event<IVisualUnit*, IVisualUnit*, const EffectStats&> OnEffectEnded;
  Event<IVisualUnit*, IVisualUnit*, const EffectStats&, const Components::EffectProgress&> OnEffectProgressed;
  Event<int, float, const EffectStats&> OnPositionalEffectStarted;  // The effect's entity ID, its position.
  Event<int, float, const EffectStats&> OnPositionalEffectMoved;
  Event<int, const EffectStats&> OnPositionalEffectEnded;
  Event<const std::string&, IVisualUnit*, std::span<IVisualUnit* const>> OnUnitCast;  // Effect, caster, targets.
  // The perk's ID, the event that it reacted to, the unit that has the perk, and the other unit involved in the event.
  Event<const std::string&, Skills::SkillEvents, IVisualUnit*, IVisualUnit*> OnPerkActed;
  Event<int> OnManualTargettingEffectStarted;  // The entity ID of the card or skill button that has to be aimed.
  Event<int> OnManualTargettingTriggered;
  Event<> OnManualTargettingEffectStopped;

  // Unit, status, factor, milliseconds left. The time is negative if the status is only caused by an aura.
  Event<IVisualUnit*, UnitStatuses, float, int> OnStatusApplied;
  Event<IVisualUnit*, UnitStatuses> OnStatusRemoved;
  Event<IVisualUnit*, AuraTypes, UnitStatuses, float> OnAuraAdded;  // The last argument is the range.
  Event<IVisualUnit*, AuraTypes, UnitStatuses> OnAuraRemoved;
  Event<IVisualUnit*, const std::string&> OnPerkButtonAdded;
  Event<IVisualUnit*> OnPerkButtonRemoved;

  // In the names of these events, "Player" is the summoner on the left, even if this device's user is on the right.
  Event<> OnPlayerEnergyFull;
  Event<> OnPlayerOverchargeOn;
  Event<> OnPlayerOverchargeOff;
  Event<int> OnPlayerNonLinearEnergyStageChange;
  Event<const std::string&, float> OnPlayerSkillUsed;  // Spell, lane position.
  Event<const std::string&, float> OnEnemySkillUsed;   // Spell, lane position.
  Event<IVisualUnit*, int> OnAIStateMachineChanged;
  Event<int, const std::string&> OnTaunt;   // The summoner's entity ID, the taunt's ID.
  Event<const std::string&> OnSpellCasted;  // The image name of a spell, placed unit or skill.

  void SkillUsed(int source, const std::string& type, float pos);
  void PerkButtonAdded(int entity, const std::string& perkId);
  void PerkButtonRemoved(int entity);
  void RaiseOnWin();  // RaiseOnWin, RaiseOnLoss and RaiseOnQuit don't add anything to the recording.
  void RaiseOnLoss();
  void RaiseOnQuit();
  int GetOwner(int entity) const;  // Returns the summoner of the entity's side, or -1 if it is neutral.

private:
  IVisualUnit* VisualOf(int entity) const;  // Returns null if there is none, for example for effects.
  float ToViewPosition(float pos) const;    // Mirrors a lane position if necessary.

  void VisualAdded(int entity);
  void UnitAttacking(int entity);
  void Hit(int attacker, int target);
  void UnitDamaged(int entity, int amount);
  void UnitCriticallyDamaged(int entity, int amount);
  void UnitHealed(int entity);
  void UpdateVisualHealth(int entity);
  void StatusApplied(int entity, UnitStatuses status);
  void StatusRemoved(int entity, UnitStatuses status);
  void AuraAdded(int entity, int index);
  void AuraRemoved(int entity);
  void UpdateTimeScale(int entity, Components::Times times);
  void SwitchTeam(int entity);

  bool IsAttached(int effect) const;  // Returns false if the effect is shown at a position on the lane.
  void EffectAdded(int effect);
  void EffectMoved(int effect, float pos, const EffectStats& stats);
  void EffectStopped(int effect, int target, const EffectStats& stats);
  void UnitCastAoE(const std::string& effect, int source, const Lib::ECS::EntityList& targets);

  // These functions determine the outcome of the battle. The first outcome is final.
  void HealthRemoved(int entity);
  void TimePhaseChanged(TimePhases phase);
  void RecordDamage(int entity, int amount);
  void UpdateCrowns(int summoner);

  ComponentLookup& lookup;
};

}  // namespace App::Battle
