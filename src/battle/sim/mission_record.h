#pragma once

#include "battle/sim/component_lookup.h"

namespace App::Battle {

class EventReporter;

// The log of a battle and how it ended. The server judges by it.
class MissionRecord {
public:
  MissionRecord(ComponentLookup& lookup, EventReporter& events, BattleModes mode);
  void InitWithEntities();  // Once both summoners have their cards.
  void Start();             // The last thing before the battle begins.

  void HealthDamage(int entity, int damage);
  void PlayerQuits();
  // The first of these closes the log.
  void GameWon();
  void GameLost();
  void GameTimeOut(bool win);

  bool IsOver() const { return gameOver; }
  bool IsPlayerVictory() const { return playerVictory; }
  bool HasTakenDamage(int entity) const;

  MissionRecordData Record;
  BattleModes Mode;
  bool FlippedSides = false;  // The device's user is the right summoner.
  std::string BattleId;       // The mission, the live event or the opponent.
  FIELDS(Record, Mode, FlippedSides, BattleId)

private:
  ComponentLookup& lookup;
  bool gameOver = false;
  bool playerVictory = false;
};

}  // namespace App::Battle
