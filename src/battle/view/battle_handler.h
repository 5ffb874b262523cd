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

// Shows what happens in the simulation: adds and removes bodies, and starts effects for hits, spells and statuses. An
// effect on a body is identified by a name and the body's ID, so that it can be cancelled later.
class BattleHandler final : public Tracked {
public:
  explicit BattleHandler(BattleVisual& battle) : battle(battle) {}

  void Listen(IBattleHud& hud);
  void Listen(Battle::EventReporter& events);

  // Returns the names of effects that have to be prepared while the battle loads.
  static std::vector<std::string> EffectNames();

  using Unit = Battle::IVisualUnit*;  // Can be null in some events.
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
  void OnItemLooted(Unit unit, const std::string& item);  // Currently unused, because no battle has loot.

  void OnUnitCast(const std::string& cast, Unit caster, std::span<Battle::IVisualUnit* const> targets);
  void OnPerkActed(const std::string& perk, Battle::Skills::SkillEvents event, Unit unit, Unit other);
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
  static Visual& Body(Unit unit);  // The cast is safe, because BattleFactory only creates Visuals.
  // Starts an effect on a unit. `id` and the unit identify the effect. The default `id` is the effect's name.
  void StartBodyEffect(Unit unit, const std::string& effect) { StartBodyEffect(unit, effect, effect); }
  void StartBodyEffect(Unit unit, const std::string& effect, const std::string& id);
  void ShowPerkEffects(Unit unit, std::string_view event, Unit other = nullptr);
  void EndBodyEffect(Unit unit, const std::string& id);
  void ShowExtraHitEffect(Visual& attacker, Visual& receiver);
  void ShowStoppedRunner(Visual& attacker, Visual& target);
  void ShowOutburst(Visual& summoner);
  void EndBattle(ResultStatus status, Battle::MissionRecord& record);

  BattleVisual& battle;
  std::map<int, double> lastFlashTimes;  // When each unit last flashed red, by unit ID.
  std::map<Battle::CombatSide, int> crownCounts;
};

}  // namespace App::Vis
