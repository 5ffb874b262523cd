/*
 * Checks damage, status effects, target queries and retreat on entities that each test creates by
 * hand. The fixture connects the systems through one shared ComponentLookup, and the tests call
 * these systems directly, without a scheduler, then read the component lists or log the events.
 * Game time stands still at 1000 in the fixture's context, while AddStatus gets its own start time
 * with each call. Tests about ranges run the target memory after placing their units and before
 * asking it anything.
 */
#include <gtest/gtest.h>

#include "battle/sim/battle_params.h"
#include "battle/sim/hits.h"
#include "battle/sim/processors/statuses.h"
#include "battle/sim/processors/target_memory.h"
#include "battle/sim/skill_logic.h"
#include "battle/sim/status_manager.h"
#include "data/battle_rules.h"
#include "data/custom_settings.h"
#include "data/data.h"
#include "data/globals.h"

using namespace App::Battle;
using enum UnitStatuses;

namespace {

// Provides a lane without a battle. The tests add units by hand.
struct CombatTest : testing::Test {
  // The members are already constructed when this body runs, so lookup can take the addresses of
  // systems that were built from lookup itself. The rules receive shared pointers to defense and
  // damageCounter. That's why a test can change a setting later and see it applied to the next
  // hit.
  CombatTest() {
    auto rules = App::Db::CustomSettings::CreateEmpty();
    rules.SummonerDefense = defense;
    rules.DamageCounter = damageCounter;
    App::Db::Data world;
    App::Db::Globals globals;
    globals.FighterOnRangerCoef = 1.5F;
    globals.FearMovementCoef = 0.5F;
    world.SetGlobals(globals);
    lookup.GlobalParams = GlobalBattleParams::Create(world, rules, false);
    lookup.SkillLogic = &skills;
    lookup.StatusManager = &statuses;
    lookup.DamageApplicator = &damage;
    lookup.TargetMemory = &memory;
  }

  // Ids count up from 0 in every test, because each test has its own manager. The expectations use
  // this, for example "T0 killed T1".
  int Add(CombatSide side, float position, int health = 100) {
    int entity = manager.CreateEntity();
    lookup.Position.AddComponent(entity, position);
    lookup.Team.AddComponent(entity, side);
    lookup.Health.AddComponent(entity, health);
    lookup.Time.AddComponent(entity, {});
    return entity;
  }
  // The stats are held by a shared pointer, so tests can still change them through lookup.Stats
  // after the unit exists.
  int AddUnit(CombatSide side, float position, std::vector<std::string> perks = {}) {
    int unit = Add(side, position);
    auto stats = std::make_shared<UnitStats>();
    stats->Id = stats->OriginalId = "T" + std::to_string(unit);
    stats->Health = 100;
    stats->Targettable = true;
    stats->Perks = std::move(perks);
    lookup.Stats.AddComponent(unit, stats);
    return unit;
  }
  // A summoner has Character instead of Stats. The health is stored twice: as the current value,
  // which hits reduce, and as the full value, from which the caps per hit are calculated.
  int AddSummoner(CombatSide side, float position, int health) {
    int summoner = Add(side, position, health);
    auto stats = std::make_shared<CharacterStats>();
    stats->Health = health;
    lookup.Character.AddComponent(summoner, stats);
    return summoner;
  }
  // An attacker of -1 means that the damage comes from no entity.
  void Hit(int target, int amount, int attacker = -1) {
    damage.ReduceHealth(now, attacker, target, amount, false, false);
  }
  // Compares the health before and after, so the result includes caps and shields. Use it for hits
  // that the target survives, since a kill removes the Health component.
  int DamageTaken(int target, int amount) {
    int before = lookup.Health[target];
    Hit(target, amount);
    return before - lookup.Health[target];
  }

  // The order of these declarations matters, because members are constructed from top to bottom:
  // lookup needs the manager, and the systems need lookup.
  Lib::ECS::EntityManager manager;
  ComponentLookup lookup{manager};
  Skills::SkillLogic skills{lookup};
  StatusManager statuses{lookup};
  DamageApplicator damage{lookup};
  Processors::TargetMemoryProcessor memory{lookup};
  std::shared_ptr<App::Db::SummonerDefense> defense = std::make_shared<App::Db::SummonerDefense>();
  std::shared_ptr<App::Db::BattleDamageCounter> damageCounter = std::make_shared<App::Db::BattleDamageCounter>();
  RunContext now{.TotalTime = 1000, .FrameTime = 33};
};

std::string Text(const Lib::ECS::EntityList& list) {
  std::string text;
  for (int entity : list) text += std::to_string(entity) + " ";
  return text;
}

}  // namespace

// The target has 100 health and takes 120. The counter gets the full 120, but the reported health
// stops at 0. 120 reaches the tiers 50 and 100 but not 200, so the tier is 2.
TEST_F(CombatTest, LethalHitRaisesEventsInOrder) {
  int attacker = AddUnit(CombatSide::Player, 0);
  int target = AddUnit(CombatSide::Enemy, 1);
  *damageCounter = {.Enabled = true, .CountUnits = true, .DamageTiers = {50, 100, 200}};
  statuses.AddStatus(target, MindControl, 100, 0, 0);
  statuses.AddStatus(target, Poison, 100, 0, 0);

  // The handlers also log the state they find. OnKilled has to run while Health is still there,
  // and the removal of Health has to be announced while MindControl is still active. Listeners
  // that inspect a dying unit depend on this order.
  std::string log;
  damage.OnDamageCounterChange.Add([&](int amount, int total, int tier) {
    log += "counted " + std::to_string(amount) + " " + std::to_string(total) + " " + std::to_string(tier) + ", ";
  });
  damage.OnKilled.Add([&](int entity) { log += lookup.Health.Has(entity) ? "killed, " : "too late, "; });
  damage.OnDamaged.Add([&](int entity, int) { log += "damaged to " + std::to_string(lookup.Health[entity]) + ", "; });
  lookup.Health.OnRemoved.Add(
      [&](int entity) { log += statuses.HasStatus(entity, MindControl) ? "dead, " : "late, "; });
  lookup.StatusMindControl.OnRemoved.Add([&](int) { log += "cleaned up, "; });
  damage.OnUnitKilledUnit.Add(
      [&](const std::string& killer, const std::string& victim, int) { log += killer + " killed " + victim; });
  Hit(target, 120, attacker);
  EXPECT_EQ(log, "counted 120 120 2, killed, damaged to 0, dead, cleaned up, T0 killed T1");
  // Death removes MindControl but leaves Poison in place.
  EXPECT_TRUE(statuses.HasStatus(target, Poison));
  // That is 3000 after the time of the hit, 1000.
  EXPECT_EQ(lookup.Stunned[target].End, 4000);

  // Hitting a dead unit again must raise none of the logged events, or a kill could be counted
  // twice.
  log.clear();
  Hit(target, 10, attacker);
  EXPECT_EQ(log, "");
}

TEST_F(CombatTest, SummonerDefenseLimitsDamageAndKnocksBack) {
  int summoner = AddSummoner(CombatSide::Enemy, 12, 1000);
  int attacker = AddUnit(CombatSide::Player, 11);
  memory.RunSystem(now);

  // The soft cap is 0.05 * 1000 = 50. The 100 damage above it is raised to the power of
  // SoftCapRatio, so 50 + 100^0.5 = 60 remains.
  defense->SoftCapPerHit = 0.05F;
  defense->SoftCapRatio = 0.5F;
  EXPECT_EQ(DamageTaken(summoner, 150), 60);
  // Zero turns the soft cap off. Otherwise it would reduce 500 to about 71, and the hard cap of
  // 0.1 * 1000 = 100 would never be reached.
  defense->SoftCapPerHit = 0;
  defense->HardCapPerHit = 0.1F;
  EXPECT_EQ(DamageTaken(summoner, 500), 100);

  // 840 health is left. The summoner pushes attackers back whenever another quarter of the full health is gone.
  defense->KnockbackEnabled = true;
  // The attacker at 11 is within this range of the summoner at 12.
  defense->KnockbackRange = 2;
  defense->KnockbackDistance = 3;
  // Leaves 750 health, so exactly a quarter is gone. The hit of 10 below leaves 740.
  Hit(summoner, 90);
  EXPECT_FALSE(lookup.Knockback.Has(attacker));  // Without KnockbackStep, nobody is pushed back.
  defense->KnockbackStep = 0.25F;
  Hit(summoner, 10);
  EXPECT_TRUE(lookup.Knockback.Has(attacker));
  damage.AddKnockback(summoner, now, 3);  // Summoners can't be pushed.
  EXPECT_FALSE(lookup.Knockback.Has(summoner));

  defense->ShieldEnabled = true;
  defense->ShieldDuration = 0.5F;
  // The hit that raises the shield still does its full damage. The next one, at the same time,
  // finds the summoner invulnerable.
  EXPECT_EQ(DamageTaken(summoner, 10), 10);
  EXPECT_EQ(DamageTaken(summoner, 10), 0);
  // Removes the shield's status, so that the last hit can only be stopped by Immunity.
  statuses.RemoveStatus(summoner, Invulnerable);
  defense->Immunity = true;
  EXPECT_EQ(DamageTaken(summoner, 10), 0);
}

TEST_F(CombatTest, StatusesBlockEachOther) {
  // With None as the first status, only the perk can refuse anything. The power matters for
  // Unstoppable: 0.5 refuses Slow, while 1 also refuses Dazed and Frozen.
  struct Case {
    UnitStatuses first;
    float power;
    const char* perk;
    std::vector<UnitStatuses> refused;
  };
  // These lists must follow the order of the enum, because the loop below collects the refused
  // statuses by ascending value and the vectors are compared element by element.
  const std::vector<UnitStatuses> hostile = {Slow, Fear, Dazed, Poison, Chicken, MindControl, Frozen, Decay};
  const std::vector<Case> cases = {
      {None, 0, "", {}},
      {Invulnerable, 0, "", hostile},
      {Unstoppable, 0.5F, "", {Slow}},
      {Unstoppable, 1, "", {Slow, Dazed, Frozen}},
      {PoisonImmunity, 0, "", {Poison}},
      {Fear, 0, "", {MindControl}},
      {Chicken, 0, "", {Fear, MindControl}},
      {None, 0, "Slow_resistance", {Slow}},
      {None, 0, "Stun_resistance", {Dazed}},
      {None, 0, "Poison_resistance", {Poison}},
  };
  // Each case needs a new unit, since the statuses of earlier cases would still refuse others.
  for (const Case& test : cases) {
    int unit = AddUnit(CombatSide::Player, 0, {test.perk});
    if (test.first != None) statuses.AddStatus(unit, test.first, 1000, 0, test.power);
    std::vector<UnitStatuses> refused;
    for (int i = 1; i < UnitStatusCount; i++) {
      if (!statuses.CanAdd(unit, static_cast<UnitStatuses>(i))) refused.push_back(static_cast<UnitStatuses>(i));
    }
    EXPECT_EQ(refused, test.refused) << NameOf(test.first) << test.power << test.perk;
  }

  int summoner = AddSummoner(CombatSide::Player, 0, 100);
  int wall = AddUnit(CombatSide::Player, 0);
  lookup.Stats[wall]->Structure = true;
  // Summoners accept nothing but Invulnerable, and structures nothing but Decay. A status added to
  // the enum is checked here automatically.
  for (int i = 1; i < UnitStatusCount; i++) {
    auto status = static_cast<UnitStatuses>(i);
    EXPECT_EQ(statuses.CanAdd(summoner, status), status == Invulnerable);
    EXPECT_EQ(statuses.CanAdd(wall, status), status == Decay);
  }
}

TEST_F(CombatTest, StatusLastsForItsDurationOrAura) {
  int unit = AddUnit(CombatSide::Player, 0);
  statuses.AddStatus(unit, Slow, 3000, 0, 1);
  statuses.AddStatus(unit, Slow, 2000, 1500, 2);  // Makes the status stronger, but not longer.
  statuses.AddStatus(unit, Slow, 2000, 1600, 1);  // Adding a weaker status changes nothing.
  EXPECT_EQ(lookup.StatusSlow[unit].Duration, 3000);
  EXPECT_EQ(lookup.StatusSlow[unit].Power, 2);
  // An aura and a timed status can hold the same status. RemoveStatus ends the timed part, but the
  // status stays as long as the aura is on.
  statuses.ToggleAuraStatus(unit, Slow, true);
  statuses.RemoveStatus(unit, Slow);
  EXPECT_TRUE(statuses.HasStatus(unit, Slow));
  // Duration counts from the start of the status at 0, so lasting for 100 from 4000 on gives 4100.
  // This timed part keeps the status alive when the aura is switched off.
  statuses.AddStatus(unit, Slow, 100, 4000, 0);
  statuses.ToggleAuraStatus(unit, Slow, false);
  EXPECT_EQ(lookup.StatusSlow[unit].Duration, 4100);
  statuses.RemoveStatus(unit, Slow);
  EXPECT_FALSE(statuses.HasStatus(unit, Slow));
}

TEST_F(CombatTest, RangeQueriesRespectTheirLimits) {
  for (float position : {1.0F, 3.0F, 3.0F, 5.0F}) AddUnit(CombatSide::Enemy, position);  // Entities 0 to 3.
  // This is entity 4. Queries with true as the last argument skip it because of Stealth, and so
  // does GetAllTargets.
  int hidden = AddUnit(CombatSide::Enemy, 2);
  statuses.AddStatus(hidden, Stealth, 0, 0, 0);
  memory.RunSystem(now);

  using enum CombatSide;
  EXPECT_EQ(memory.NearestTargetFor(Player, 0, true), 0);
  EXPECT_EQ(memory.NearestTargetFor(Player, 1, true), 1);  // A unit exactly at this position isn't ahead.
  EXPECT_EQ(memory.NearestTargetFor(Player, 1, false), hidden);
  EXPECT_EQ(memory.NearestTargetFor(Player, 5, true), -1);
  // Without a target, the position is a far point in the direction in which that side looks, so
  // callers can compare distances without a special case.
  EXPECT_EQ(memory.NearestTargetPosFor(Player, 5, true), 1000);
  EXPECT_EQ(memory.NearestTargetPosFor(Enemy, 5, true), -1000);
  EXPECT_EQ(Text(memory.GetAllTargets(Player, 1, 5)), "0 1 2 ");  // Includes the left end, but not the right.
  EXPECT_EQ(Text(memory.GetAllTargets(Player, 3, 3)), "");
  EXPECT_EQ(Text(memory.GetAllTargets(Enemy, -9, 9)), "");
  // Here the side is the one the unit belongs to. In the queries above it is the side that looks
  // for targets.
  EXPECT_EQ(memory.FirstUnit(Enemy), 0);
  EXPECT_EQ(memory.FirstUnit(Player), -1);
  // Units 1 and 2 share position 3. The nearest query above returns the first of them, this one
  // the last.
  EXPECT_EQ(memory.GetFarthestTargetInRangeFor(Player, 0, 4), 2);  // The unit at 5 is too far away.
  EXPECT_EQ(memory.GetFarthestTargetInRangeFor(Player, 0, 5), 3);
  EXPECT_EQ(memory.GetFarthestTargetInRangeFor(Player, 0, 1), 0);
  // The unit at 5 is within 1, but behind a player's unit at 6.
  EXPECT_EQ(memory.GetFarthestTargetInRangeFor(Player, 6, 1), -1);
}

// The damage to one unit can cure the next one.
TEST_F(CombatTest, PoisonCanBeRemovedWhileItDealsDamage) {
  int first = AddUnit(CombatSide::Player, 0), second = AddUnit(CombatSide::Player, 1);
  for (int unit : {first, second}) statuses.AddStatus(unit, Poison, 5000, 0, 1);
  // Runs inside the processor's loop, while the first unit is being damaged. The processor has to
  // check the status again before each unit, otherwise the second one would also drop to 90.
  damage.OnDamaged.Add([&](int, int) { statuses.RemoveStatus(second, Poison); });
  Processors::StatusDamageProcessor poison(lookup, Poison, 0.1F, 0);
  poison.RunSystem(now);
  EXPECT_EQ(lookup.Health[first], 90);
  EXPECT_EQ(lookup.Health[second], 100);
}

TEST_F(CombatTest, EndlessStatusDoesntOverflow) {
  int unit = AddUnit(CombatSide::Player, 0);
  // The end, 1000 + INT32_MAX, doesn't fit into an int, so this duration must be kept without
  // adding the start time to it.
  statuses.AddStatus(unit, Slow, INT32_MAX, 1000, 0);
  EXPECT_EQ(lookup.StatusSlow[unit].Duration, INT32_MAX);
}

TEST_F(CombatTest, RageAndTypeAdvantageIncreaseDamage) {
  lookup.GlobalParams->EnragedBonusDamageCoef = 1.5F;
  int attacker = AddUnit(CombatSide::Player, 0);
  // Each call adds a new target with 100 health, so the results don't depend on earlier hits. The
  // attacker stays the same, which lets Enraged affect the last call.
  auto taken = [&](UnitTypes from, UnitTypes to) {
    int target = AddUnit(CombatSide::Enemy, 1);
    lookup.Stats[attacker]->UnitType = from;
    lookup.Stats[target]->UnitType = to;
    Hit(target, 20, attacker);
    return 100 - lookup.Health[target];
  };
  using enum UnitTypes;
  // 20 * 1.5, with the coefficient from the fixture. The last case reaches the same 30 through
  // EnragedBonusDamageCoef, between equal types.
  EXPECT_EQ(taken(Fighter, Ranger), 30);
  EXPECT_EQ(taken(Fighter, Fighter), 20);
  statuses.AddStatus(attacker, Enraged, 1000, 0, 0);
  EXPECT_EQ(taken(Fighter, Fighter), 30);
}

TEST_F(CombatTest, FearMakesUnitsRetreat) {
  // Called before Fear is added, so that the status can change the movement coefficient in Time: 1
  // + FearMovementCoef = 1.5.
  Processors::LinkTimedStatusesWithTime(lookup);
  int left = AddUnit(CombatSide::Player, 0), right = AddUnit(CombatSide::Enemy, 5);
  for (int unit : {left, right}) {
    lookup.Stats[unit]->Speed = 0.002F;
    lookup.Attacking.AddComponent(unit, 300);
    statuses.AddStatus(unit, Fear, 1000, 0, 0);
    // Fear interrupts an attack at once, without waiting for a processor to run.
    EXPECT_FALSE(lookup.Attacking.Has(unit));
  }
  EXPECT_EQ(lookup.Time[left].Movement, 1.5F);  // Frightened units run faster than they walk.
  // Each side flees towards its own end: the player's units to lower positions, the enemy's to
  // higher ones.
  EXPECT_LT(lookup.Moving[left].Speed, 0);
  EXPECT_GT(lookup.Moving[right].Speed, 0);
  statuses.RemoveStatus(left, Fear);
  EXPECT_FALSE(lookup.Moving.Has(left));
}
