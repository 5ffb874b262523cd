#pragma once

#include <map>
#include <span>
#include <string>
#include <vector>

#include "battle/sim/event_reporter.h"
#include "battle/view/battle_session.h"

namespace App::Vis {

class BattleVisual;
class Visual;

// Turns what the simulation tells into what is seen: bodies come and go, blows land, spells and statuses show. An
// effect on a body goes by a text and the body's number, so that it can be ended by the same.
class BattleHandler final : public Tracked {
public:
  explicit BattleHandler(BattleVisual& battle) : battle(battle) {}

  // Whether they show only what this tells them, or also what the simulation tells.
  void Listen(IBattleHud& hud);
  void Listen(Battle::EventReporter& events);

  static std::vector<std::string> EffectNames();  // Of what statuses, auras, casts and the lane can show.

  using Unit = Battle::IVisualUnit*;  // Mostly; some events come without one.
  using Stats = const Battle::EffectStats&;

  void OnUnitCreated(Unit unit, Unit owner);
  void OnViewCreated(Unit unit);
  void OnEntityDestroyed(Unit unit);
  void OnUnitUse(Battle::BattleUiButtonModel& button);
  void OnPlayerEnergyFull();

  void OnUnitAttacking(Unit attacker, Unit target);
  void OnHit(Unit attacker, Unit receiver);
  void OnSplashHit(Unit attacker, float position);
  void OnUnitDamaged(Unit unit, int amount);
  void OnUnitCriticallyDamaged(Unit unit, int amount);
  void OnUnitHealed(Unit unit);
  void OnUnitDying(Unit unit);
  void OnUnitTimeSpeedChanged(Unit unit, float speed);
  void OnScoreIncreased(Unit unit, int points);
  void OnCrownsChanged(Battle::CombatSide side, int count, bool flippedSides);
  void OnItemLooted(Unit unit, const std::string& item);  // No battle has loot yet.

  void OnUnitCast(const std::string& cast, Unit caster, std::span<Battle::IVisualUnit* const> targets);
  void OnPerkActed(const std::string& perk, Battle::Skills::SkillEvents when, Unit unit, Unit other);
  void OnEffectStarted(Unit source, Unit target, Stats stats);
  void OnEffectProgress(Unit source, Unit target, Stats stats, const Battle::Components::EffectProgress& progress);
  void OnPositionalEffectStarted(int id, float position, Stats stats);
  void OnPositionalEffectMoved(int id, float position, Stats stats);
  void OnPositionalEffectEnded(int id, Stats stats);
  void OnAuraAdded(Unit unit, Battle::AuraTypes aura, Battle::UnitStatuses status, float range);
  void OnAuraRemoved(Unit unit, Battle::AuraTypes aura, Battle::UnitStatuses status);
  void OnStatusApplied(Unit unit, Battle::UnitStatuses status, float value, int remainingDuration);
  void OnStatusRemoved(Unit unit, Battle::UnitStatuses status);
  void OnPerkButtonAdded(Unit unit, const std::string& perkId);
  void OnPerkButtonRemoved(Unit unit);
  void OnTargettingStarted(int buttonEntityId);
  void OnTargettingTriggered(int buttonEntityId);
  void OnTargettingFinished();

  void OnBattleWon(Battle::MissionRecord& record);
  void OnBattleLost(Battle::MissionRecord& record);
  void OnBattleDraw(Battle::MissionRecord& record);

private:
  static Visual& Body(Unit unit);  // All pictures in a battle are made by its factory.
  void StartStatus(Unit unit, const std::string& effect) { StartStatus(unit, effect, effect); }
  void StartStatus(Unit unit, const std::string& effect, const std::string& id);
  void ShowPerks(Unit unit, std::string_view when, Unit other = nullptr);
  void EndStatus(Unit unit, const std::string& id);
  void ShowHitVisual(Visual& attacker, Visual& receiver);
  void EndBattle(ResultStatus status, Battle::MissionRecord& record);

  BattleVisual& battle;
  std::map<int, double> lastFlashTimes;  // When each unit last turned red.
  std::map<Battle::CombatSide, int> crowns;
};

}  // namespace App::Vis
