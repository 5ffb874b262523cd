/*
 * Looks up the running battle afresh for each cheat and edits its health components. Kills pass
 * through the battle's own damage code, while health gifts are written straight into the
 * component. No battle is kept between calls, so once a battle is decided the cheats treat it like
 * no battle at all.
 */
#include "tools/battle_cheats.h"

#include <climits>

#include "battle/sim/battle_logic.h"
#include "battle/sim/hits.h"
#include "battle/view/battle_session.h"
#include "engine/core/world.h"

namespace App::BattleCheats {
namespace {

Battle::BattleLogic* FindRunningBattle() {
  Ref<Vis::IBattleSession> session = Engine::World::Current().Get<Vis::IBattleSession>();
  Battle::BattleLogic* logic = session ? session->BattleLogic() : nullptr;
  return logic && !logic->IsDecided() ? logic : nullptr;
}

// Hits repeatedly, because a single hit takes only a limited part of a summoner's health.
void KillEntity(Battle::BattleLogic& logic, int entity) {
  // Each hit asks for all the remaining health. If hits were limited to 400, a summoner with 1000
  // would go to 600, 200 and 0. If the component still exists at 0, one more hit changes nothing
  // and the loop ends.
  constexpr int noAttacker = -1;
  constexpr bool skipSkills = true, isSpell = false;
  const auto& healths = logic.Lookup.Health;
  int previousHealth = INT_MAX;  // Stop if a hit has no effect, for example on an invulnerable unit.
  while (healths.Has(entity) && healths[entity] < previousHealth) {
    previousHealth = healths[entity];
    logic.Lookup.DamageApplicator->ReduceHealth({.TotalTime = logic.PlayTime}, noAttacker, entity, previousHealth,
                                                skipSkills, isSpell);
  }
}

template <class Predicate>
void KillUnits(const Predicate& isTarget) {
  Battle::BattleLogic* logic = FindRunningBattle();
  if (!logic) return;
  Battle::ComponentLookup& lookup = logic->Lookup;
  // Health is checked again for each entity, so one that lost it through an earlier kill in this
  // scan is skipped.
  for (int entity = 0; entity < Lib::ECS::EntityCapacity; entity++) {
    if (!lookup.Health.Has(entity) || !lookup.IsUnit(entity) || !isTarget(*logic, entity)) continue;
    KillEntity(*logic, entity);
  }
}

// Adds the character's initial health, whatever is left of it now. With an initial 2000, a
// summoner at 500 rises to 2500, and a second call gives 4500. No upper limit is applied here.
void AddStartHealth(Battle::BattleLogic& logic, int summoner) {
  logic.Lookup.Health[summoner] += logic.Lookup.Character[summoner]->Health;
}

}  // namespace

// True means that a battle was found, even if the hits had no effect on the summoner.
bool WinGame() {
  Battle::BattleLogic* logic = FindRunningBattle();
  if (!logic) return false;
  int enemySummoner = logic->Other();
  KillEntity(*logic, enemySummoner);
  return true;
}

void KillAllUnits() {
  KillUnits([](auto&, int) { return true; });
}
void KillAllTeamUnits(int player) {
  KillUnits([player](Battle::BattleLogic& logic, int unit) {
    return logic.Lookup.Team[unit] == static_cast<Battle::CombatSide>(player);
  });
}
void GiveMoreHp() {
  if (Battle::BattleLogic* logic = FindRunningBattle()) AddStartHealth(*logic, logic->LocalPlayerId());
}
void GiveEnemyMoreHp() {
  if (Battle::BattleLogic* logic = FindRunningBattle()) AddStartHealth(*logic, logic->Other());
}

}  // namespace App::BattleCheats
