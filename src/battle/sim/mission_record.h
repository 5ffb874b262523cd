#pragma once

#include <optional>

#include "battle/sim/component_lookup.h"

namespace App::Battle {

class EventReporter;

// Records a battle's events and its outcome. The server uses this record to evaluate the battle.
class MissionRecord : public BattleSummary {
public:
  MissionRecord(ComponentLookup& lookup, EventReporter& events, BattleModes mode);
  void InitWithEntities();  // Call this once both summoners have their cards.
  void Start();             // Call this last, right before the battle begins.

  void HealthDamage(int entity, int damage);
  void PlayerQuits();
  // These functions close the record. Only the first call has an effect.
  void GameWon();
  void GameLost();
  void GameTimeOut(bool win);

  bool IsOver() const { return gameOver; }
  bool IsPlayerVictory() const { return playerVictory; }
  bool HasTakenDamage(int entity) const;

private:
  struct Details {
    std::string Value;
    std::string Value2;
    std::optional<float> Pos;  // If unset, the entity's position is recorded.
  };
  void CloseRecord(MissionRecordEventTypes type, int summoner, bool victory);
  void AddEvent(MissionRecordEventTypes type, int entity, CombatSide side, Details details = {});
  void AddUnitEvent(MissionRecordEventTypes type, const IVisualUnit& unit, CombatSide side);
  void OnUnitCreated(IVisualUnit* unit, IVisualUnit* owner);
  void OnUnitDying(IVisualUnit* unit);
  void OnUnitOutOfBounds(IVisualUnit* unit);
  void OnPlayerSkillUsed(const std::string& spell, float pos);
  void OnEnemySkillUsed(const std::string& spell, float pos);
  void OnUnitKilledUnit(const std::string& killerId, const std::string& victimId, int killer);
  void OnButtonUsed(int button);

  ComponentLookup& lookup;
  bool gameOver = false;
  bool playerVictory = false;
};

}  // namespace App::Battle
