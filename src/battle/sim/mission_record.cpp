/*
 * Appends battle events to a list and keeps the outcome. The handlers subscribed in the
 * constructor and in InitWithEntities, like direct calls such as HealthDamage, end in AddEvent,
 * which stamps each entry with the play time, frame and position. The first call of GameWon,
 * GameLost or GameTimeOut adds a last entry and sets gameOver, after which AddEvent drops
 * everything.
 */
#include "battle/sim/mission_record.h"

#include <algorithm>

#include "battle/sim/battle_logic.h"

namespace App::Battle {

using enum MissionRecordEventTypes;

namespace {
const std::string Builder = "Builder";  // Builders aren't recorded.
}

MissionRecord::MissionRecord(ComponentLookup& lookup, EventReporter& events, BattleModes mode) : lookup(lookup) {
  Mode = mode;
  events.OnUnitCreated.Add<&MissionRecord::OnUnitCreated>(this);
  events.OnUnitDying.Add<&MissionRecord::OnUnitDying>(this);
  events.OnUnitOutOfBounds.Add<&MissionRecord::OnUnitOutOfBounds>(this);
  events.OnPlayerSkillUsed.Add<&MissionRecord::OnPlayerSkillUsed>(this);
  events.OnEnemySkillUsed.Add<&MissionRecord::OnEnemySkillUsed>(this);
  events.OnUnitKilledUnit.Add<&MissionRecord::OnUnitKilledUnit>(this);
}

void MissionRecord::InitWithEntities() {
  for (int summoner : {lookup.Logic->PlayerId, lookup.Logic->EnemyId}) {
    lookup.Logic->GetBattleModel(summoner)->OnButtonUsed.Add<&MissionRecord::OnButtonUsed>(this);
  }
}

void MissionRecord::Start() {
  // Enough for nearly all battles. Reallocating a long list would make a simulation step take ten times as long.
  Record.Events.reserve(8192);
  // PlayerId has to come first: its spawn becomes the front entry, which receives the seed below,
  // provided that nothing was recorded earlier.
  for (int summoner : {lookup.Logic->PlayerId, lookup.Logic->EnemyId}) {
    AddEvent(PlayerSpawn, summoner, lookup.Team[summoner],
             {.Value = std::to_string(lookup.Character[summoner]->Health)});
  }
  // The game picks the seed at random (except in real-time matches), so the server needs it to replay the battle.
  Record.Events.front().Value2 = std::to_string(lookup.Logic->Rng.Seed());
}

// Without details.Pos, the entity must still have a position at the time of the call.
void MissionRecord::AddEvent(MissionRecordEventTypes type, int entity, CombatSide side, Details details) {
  if (gameOver) return;
  Record.Events.push_back({.Time = lookup.Logic->PlayTime,
                           .Entity = entity,
                           .EventType = type,
                           .Pos = details.Pos ? *details.Pos : lookup.Position[entity],
                           .Side = side,
                           .Value = std::move(details.Value),
                           .Value2 = std::move(details.Value2),
                           .Frame = lookup.Logic->Frame});
}

void MissionRecord::AddUnitEvent(MissionRecordEventTypes type, const IVisualUnit& unit, CombatSide side) {
  const UnitStats& stats = *lookup.Stats[unit.Id];
  if (!stats.IsBuilder()) AddEvent(type, unit.Id, side, {.Value = stats.OriginalId});
}

void MissionRecord::OnUnitCreated(IVisualUnit* unit, IVisualUnit*) {
  AddUnitEvent(UnitSpawn, *unit, lookup.Team[unit->Id]);
}

// Records the death of a unit. If the unit was under mind control, its death is recorded for its original side.
void MissionRecord::OnUnitDying(IVisualUnit* unit) {
  CombatSide side = lookup.Team[unit->Id];
  // Matches the side recorded at the spawn: an Enemy unit under mind control has the team Player
  // here, and FlipSide turns that back into Enemy.
  AddUnitEvent(UnitDeath, *unit, lookup.StatusMindControl.Has(unit->Id) ? FlipSide(side) : side);
}

void MissionRecord::OnUnitOutOfBounds(IVisualUnit* unit) { AddUnitEvent(UnitDeath, *unit, lookup.Team[unit->Id]); }

void MissionRecord::OnPlayerSkillUsed(const std::string& spell, float pos) {
  AddEvent(Ability, lookup.Logic->PlayerId, CombatSide::Player, {.Value = spell, .Pos = pos});
}

void MissionRecord::OnEnemySkillUsed(const std::string& spell, float pos) {
  AddEvent(Ability, lookup.Logic->EnemyId, CombatSide::Enemy, {.Value = spell, .Pos = pos});
}

void MissionRecord::OnUnitKilledUnit(const std::string& killerId, const std::string& victimId, int killer) {
  // Only IDs arrive here, so builders are recognized by their ID instead of IsBuilder.
  if (killerId.empty() || victimId.empty() || killerId == Builder || victimId == Builder) return;
  AddEvent(UnitKilledUnit, killer, lookup.Team[killer], {.Value = killerId, .Value2 = victimId});
}

void MissionRecord::OnButtonUsed(int button) {
  const UnitStats& stats = *lookup.Stats[button];
  // ManualEffect is also set for cards whose units have a skill, so playing such a card is recorded as UnitSkillUsed,
  // too.
  AddEvent(stats.ManualEffect ? UnitSkillUsed : CardUsed, button, lookup.Team[button], {.Value = stats.Id});
}

void MissionRecord::HealthDamage(int entity, int damage) {
  AddEvent(MissionRecordEventTypes::HealthDamage, entity, lookup.Team[entity], {.Value = std::to_string(damage)});
}

// Scans the whole list, so the cost grows with the number of events. EventReporter uses the result
// to decide battles that count damage. For units, it records damage only if CountUnits is set.
bool MissionRecord::HasTakenDamage(int entity) const {
  return std::ranges::any_of(Record.Events, [entity](const MissionRecordEvent& event) {
    return event.EventType == MissionRecordEventTypes::HealthDamage && event.Entity == entity;
  });
}

// Leaves the record open: IsOver stays false until one of the functions below is called.
void MissionRecord::PlayerQuits() {
  int summoner = lookup.Logic->LocalPlayerId();
  AddEvent(MissionRecordEventTypes::PlayerQuits, summoner, lookup.Team[summoner]);
}

void MissionRecord::GameWon() { CloseRecord(PlayerDeath, lookup.Logic->Other(), true); }
void MissionRecord::GameLost() { CloseRecord(PlayerDeath, lookup.Logic->LocalPlayerId(), false); }
// The entry names Other() even if the user loses, so only playerVictory tells the result. A draw
// arrives here as false.
void MissionRecord::GameTimeOut(bool win) { CloseRecord(TimeOut, lookup.Logic->Other(), win); }

void MissionRecord::CloseRecord(MissionRecordEventTypes type, int summoner, bool victory) {
  // A later death or time-out can't overturn the outcome. If both summoners die, the death handled
  // first decides.
  if (gameOver) return;
  // This has to happen before gameOver is set, or AddEvent would drop the closing entry.
  AddEvent(type, summoner, lookup.Team[summoner]);
  gameOver = true;
  playerVictory = victory;
}

}  // namespace App::Battle
