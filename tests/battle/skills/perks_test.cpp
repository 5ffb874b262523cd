/*
 * Tests complete perks, written as the JSON that cards use, in situations where order, limits or
 * repetition matter. Most tests add cards, call Start, place units and raise an event by hand,
 * which runs the perk at once without any step of the battle. Others call Play or RunUntil and let
 * the units act by themselves. Results are read from health, statuses and positions, or from a log
 * that listeners fill in the order of events. Units of one card share its stats, but not their
 * counters.
 */
#include <fmt/format.h>

#include "battle/sim/death_recorder.h"
#include "battle/sim/status_manager.h"
#include "fight.h"

namespace App::Battle {

using enum Skills::SkillEvents;

namespace {

struct Perks : Fight {
  // Logs the damage to an entity.
  void WatchDamage(int entity) {
    // Listens to both events, so a hit is logged whether it is critical or not.
    auto logDamage = [=, this](int damaged, int amount) {
      if (damaged == entity) log += fmt::format("{} ", amount);
    };
    battle->Lookup.DamageApplicator->OnDamaged.Add(logDamage);
    battle->Lookup.DamageApplicator->OnCriticallyDamaged.Add(logDamage);
  }
  void Hit(int entity, int amount) {
    // The source is -1, so there is no attacker whose perks could change the amount.
    battle->Lookup.DamageApplicator->ReduceHealth(now, -1, entity, amount, false, false);
  }
  bool Has(int entity, UnitStatuses status) { return battle->Lookup.StatusManager->HasStatus(entity, status); }
  float PositionOf(int entity) { return battle->Lookup.Position[entity]; }
  std::string log;
};

}  // namespace

TEST_F(Perks, CriticalHitsFollowTheRandomGenerator) {
  UnitStats& card =
      Card(Left, {R"({"Event": "OnApplyingDamage", "Type": "CriticalDamage", "Chance": 0.25, "BonusDamageRatio": 2})"});
  card.Attack = 100;
  card.Speed = 0.01F;
  Play();
  WatchDamage(battle->EnemyId);
  RunUntil(11000);
  // A critical hit deals 100 * 2. The sequence follows from the fixed seed, so one additional
  // random number drawn anywhere before would change it.
  EXPECT_EQ(log, "100 200 200 100 200 100 ");
}

TEST_F(Perks, CountersAreSeparateForEachUnit) {
  Card(Left, {R"({"Event": "OnHitting", "Type": "StatusAttack", "Status": "Slow", "Duration": 1, "Counter": 3})"});
  Card(
      Left,
      {R"({"Event": "OnHitting", "Type": "StatusAttack", "Status": "Slow", "Duration": 1, "Counter": 2, "Once": true})"});
  Card(Right);
  Start();
  std::string hits;
  // Two units of the card that acts on every third hit, and one of the card that acts once, on its
  // second hit.
  int units[] = {Place(0, 0), Place(0, 0), Place(1, 0)};
  for (int hit = 1; hit <= 6; hit++) {
    for (int unit : units) {
      if (unit == units[1] && hit % 2) continue;  // The second unit attacks half as often.
      // A new target for each hit, since a Slow from an earlier hit would look like a success.
      int target = Place(2, 1);
      Raise(OnHitting, unit, target);
      if (Has(target, UnitStatuses::Slow)) hits += fmt::format("{}:{} ", unit - units[0], hit);
    }
  }
  // Entries are unit and round. The second unit attacks in rounds 2, 4 and 6, so its third hit
  // falls into round 6. The third unit acts in round 2 and then no more. A counter shared between
  // the first two would act earlier.
  EXPECT_EQ(hits, "2:2 0:3 0:6 1:6 ");
}

// The attacker's perks change the damage first, and then those of the target.
TEST_F(Perks, AttackerAndTargetPerksModifyDamage) {
  Card(Left, {R"({"Event": "OnApplyingDamage", "Type": "SizeKiller", "Size": "Giant", "Bonus": 1.5})",
              R"({"Event": "OnApplyingDamage", "Type": "LifeLeech", "Ratio": 0.5})"});
  Card(Right, {R"({"Event": "OnApplyingDamage", "Type": "Revenge", "Ratio": 0.2})"}).TraitMask = 16 | 8;
  Start();
  int giantSlayer = Place(0, 0), giant = Place(1, 1);
  battle->Lookup.Health[giantSlayer] = 50;
  battle->Lookup.SkillLogic->OnPerkActed.Add(
      [=, this](const std::string& perk, Skills::SkillEvents, int unit, int other) {
        // The arrow shows who acted on whom: ">" for the slayer and "<" for the giant. Other pairs
        // get none.
        log += perk;
        if (unit == giantSlayer && other == giant) log += ">";
        if (unit == giant && other == giantSlayer) log += "<";
        log += " ";
      });
  battle->Lookup.DamageApplicator->ReduceHealth(now, giantSlayer, giant, 11, false, false);
  // 11 * 1.5 is 16.5, which is cut to 16.
  EXPECT_EQ(HealthOf(giant), 100 - 16);
  // The later perks work with the increased damage: the leech returns half of 16, which is 8, and
  // the revenge takes 16 * 0.2, which is cut to 3.
  EXPECT_EQ(HealthOf(giantSlayer), 50 + 8 - 3);
  EXPECT_EQ(log, "unit1A> unit1B> unit2A< ");
  EXPECT_EQ(Raise(OnApplyingDamage, giantSlayer, battle->EnemyId, 11).Value, 11);
  EXPECT_EQ(log, "unit1A> unit1B> unit2A< unit1B ");  // A summoner isn't a giant.
}

TEST_F(Perks, CharacterFlayerDealsShareOfSummonerHealth) {
  Card(Left, {R"({"Event": "OnApplyingDamage", "Type": "CharacterFlayer", "Ratio": 0.01, "FromMax": true})"});
  Card(Left, {R"({"Event": "OnApplyingDamage", "Type": "CharacterFlayer", "Ratio": 0.01, "FromMax": false})"});
  Start();
  battle->Lookup.Health[battle->EnemyId] = 5000;
  // The share replaces the incoming 7 instead of adding to it. One percent of the maximum of
  // 100000 is 1000, and one percent of the remaining 5000 is 50.
  EXPECT_EQ(Raise(OnApplyingDamage, Place(0, 0), battle->EnemyId, 7).Value, 1000);
  EXPECT_EQ(Raise(OnApplyingDamage, Place(1, 0), battle->EnemyId, 7).Value, 50);
}

TEST_F(Perks, AreaStatusesAffectTheRightSide) {
  Card(Left,
       {R"({"Event": "OnAttacking", "Type": "AoEStatusOnSpawn", "Status": "Haste", "Range": 3, "Duration": 3})",
        R"({"Event": "OnHitting", "Type": "AoEStatusOnSpawn", "Status": "Slow", "Range": 3, "Duration": 3})",
        R"({"Event": "OnMinionDying", "Type": "AoEStatusOnDeath", "Status": "Enraged", "Range": 3, "Duration": 3})"});
  Card(Left);
  Card(Right);
  Start();
  // The last unit is 5 away, outside the range of 3.
  int unit = Place(0, 0), friendly = Place(1, 1), hostile = Place(2, 1), far = Place(1, 5);
  Raise(OnAttacking, unit);
  Raise(OnHitting, unit, hostile);
  Raise(OnMinionDying, unit);
  for (int entity : {friendly, hostile, far}) {
    for (auto status : {UnitStatuses::Haste, UnitStatuses::Slow, UnitStatuses::Enraged})
      log += Has(entity, status) ? "1" : "0";
    log += " ";
  }
  // The digits stand for Haste, Slow and Enraged. The friendly unit gets the two helpful ones, the
  // opponent gets Slow, and the distant unit gets nothing.
  EXPECT_EQ(log, "101 010 000 ");
}

TEST_F(Perks, SelfResurrectionWorksOnce) {
  Card(Left, {R"({"Event": "OnMinionDying", "Type": "SelfRessurection", "Ratio": 0.5})"}).Health = 200;
  Start();
  int unit = Place(0, 0);
  WatchDamage(unit);
  Hit(unit, 200);
  EXPECT_EQ(HealthOf(unit), 100);
  // The prevented death isn't reported as damage at all.
  EXPECT_EQ(log, "");
  Hit(unit, 200);
  EXPECT_EQ(HealthOf(unit), 0);
  // The second hit logs its full 200, although the unit had just 100 left.
  EXPECT_EQ(log, "200 ");
}

// Each bomb kills the next unit while the first death is still being processed.
TEST_F(Perks, BombsTriggerEachOtherOnce) {
  // The ratio multiplies the attack of 10, so a bomb deals 200, twice the health of a unit.
  Card(Left, {R"({"Event": "OnMinionDying", "Type": "BombOnDeath", "Range": 3, "Ratio": 20, "Side": "Same"})"});
  Card(Right);
  Start();
  int first = Place(0, 0), second = Place(0, 1), hostile = Place(1, 1);
  int bombs = 0;
  battle->Lookup.EffectForwarder->OnUnitCast.Add([&](auto&, int, int) { bombs++; });
  Hit(first, 100);
  // The second bomb reaches the first unit again while that one is still dying. A third bomb would
  // mean that a unit can die twice.
  EXPECT_EQ(bombs, 2);
  EXPECT_EQ(HealthOf(first) + HealthOf(second), 0);
  EXPECT_EQ(HealthOf(hostile), 100);
}

// The target's revenge kills the attacker, whose bomb kills the target. After that, the original hit has no target.
TEST_F(Perks, UnitDiesOnlyOncePerHit) {
  Card(Left, {R"({"Event": "OnMinionDying", "Type": "BombOnDeath", "Range": 3, "Ratio": 20, "Side": "Opposite"})"});
  Card(Right, {R"({"Event": "OnApplyingDamage", "Type": "Revenge", "Ratio": 20})"});
  Start();
  int bomb = Place(0, 0), egg = Place(1, 1);
  battle->Lookup.DamageApplicator->OnKilled.Add([&](int entity) { log += entity == egg ? "egg " : "bomb "; });
  battle->Lookup.DamageApplicator->ReduceHealth(now, bomb, egg, 10, false, false);
  // The egg comes first because its death is nested in that of the attacker, which is reported
  // after its bomb has finished. Each name must appear once.
  EXPECT_EQ(log, "egg bomb ");
}

// A unit that is killed right before its own decision must not start to walk in the same step.
TEST_F(Perks, KilledUnitDoesntActInSameStep) {
  Card(Left, {R"({"Event": "OnMinionThinking", "Type": "BombOnDeath", "Range": 20, "Ratio": 20, "Side": "Opposite"})"});
  Card(Right);
  Play();
  // The victim is looked up now, because Unit finds living units and would return -1 after the
  // death.
  battle->Lookup.Animation.OnChanged.Add([this, victim = Unit(1)](int entity, AnimationStates state) {
    if (entity == victim) log += std::string(NameOf(state)) + " ";
  });
  RunUntil(2000);
  EXPECT_EQ(log, "ToDying ");
}

// Both entries share the counter in their slot, so the reset removes exactly what the steps have added.
TEST_F(Perks, FrenzyGrowsUntilUnitIsStunned) {
  Card(Left, {Composed({R"({"Event": "OnAttacking", "Type": "FrenzyStep", "Maximum": 4, "Increment": 0.25})",
                        R"({"Event": "OnMinionStunned", "Type": "FrenzyReset", "Decrement": 0.25})"})});
  Start();
  int unit = Place(0, 0);
  for (int i = 0; i < 9; i++) Raise(OnAttacking, unit);
  // Nine attacks, but the speed stops after three increments: 1 + 3 * 0.25. Quarters are exact in
  // floating point, so the values can be compared directly.
  EXPECT_EQ(battle->Lookup.Time[unit].Attack, 1.75F);
  battle->Lookup.DamageApplicator->Stun(now, unit);
  // The reset takes away the same three increments and also clears the counter, so the next attack
  // begins at 1.25 again.
  EXPECT_EQ(battle->Lookup.Time[unit].Attack, 1);
  Raise(OnAttacking, unit);
  EXPECT_EQ(battle->Lookup.Time[unit].Attack, 1.25F);
}

TEST_F(Perks, ResurrectionRevivesDeadUnit) {
  // The entries form one ability: the first schedules it, the second requires a soul and the third
  // revives. They have to share a slot to work on the same schedule.
  Card(Left, {Composed({R"({"Event": "OnMinionThinking", "Type": "TimedScheduling", "MinTime": 1, "MaxTime": 1})",
                        R"({"Event": "OnMinionThinking", "Type": "TimedAvailableSoul"})",
                        R"({"Event": "OnMinionThinking", "Type": "TimedResurrection", "HpRatio": 0.35, "Count": 1})"})})
      .Speed = 0;
  Card(Left).Perks = {"Champion"};
  Play();
  RunUntil(3000);
  // Unit 1 dies shortly after 3000 ms. The ability is due every second, but must wait until the
  // body is gone.
  Hit(Unit(1), 100);
  RunUntil(6000);  // The body remains for a while.
  EXPECT_EQ(Unit(1), -1);
  RunUntil(7000);
  // The revived unit uses the stats of the same card, so the lookup by card finds it.
  int revived = Unit(1);
  ASSERT_NE(revived, -1);
  // 35 percent of 100. The soul is used up afterwards, so the same death can't be used twice.
  EXPECT_EQ(HealthOf(revived), 35);
  EXPECT_TRUE(Has(revived, UnitStatuses::Invulnerable));
  EXPECT_FALSE(battle->Lookup.DeathRecorder->IsSoulAvailable(Left));
}

TEST_F(Perks, TransformationCreatesSummonableUnit) {
  UnitStats& witch = Card(
      Left,
      {R"({"Event": "OnHitting", "Type": "TransformUnit", "UnitId": "frog", "RarityBonus": 1, "FlipSides": true})",
       R"({"Event": "OnAttacking", "Type": "TransformUnit", "UnitId": "toad", "RarityBonus": 1, "FlipSides": true})"});
  // Copied before the list of summonable units is set. The test later compares the stats by
  // pointer, so the new unit must use this very object.
  auto frog = std::make_shared<UnitStats>(witch);
  frog->Id = "frog";
  frog->Perks.clear();
  witch.SummonableUnits = {frog};
  Card(Right).TraitMask = 32;
  Card(Right).TraitMask = 64;
  Start();
  int unit = Place(0, 0);
  // Sets the current target as well as the target of the event, and reports whether the victim is
  // gone.
  auto curse = [&](Skills::SkillEvents event, int target) {
    battle->Lookup.Target.AddComponent(unit, target);
    Raise(event, unit, target);
    return HealthOf(target) == 0;
  };
  // Card 2 has the mask 64 and card 1 has 32, while the witch has 16. With a bonus of 1, she can
  // transform the unit with 32, but not the one with 64.
  int epic = Place(2, 1), rare = Place(1, 2);
  EXPECT_FALSE(curse(OnHitting, epic));
  EXPECT_FALSE(curse(OnAttacking, rare));  // There is no such summonable unit.
  EXPECT_TRUE(curse(OnHitting, rare));
  int transformed = battle->Lookup.TargetMemory->FirstUnit(Left);
  // The transformation doesn't update TargetMemory, so the positions are stored again before the
  // frog is looked up.
  RememberPositions();
  transformed = battle->Lookup.TargetMemory->FirstUnit(Left);
  EXPECT_EQ(battle->Lookup.Stats[transformed], frog);
  // The frog appears almost exactly where its victim stood, at 2, and now belongs to the left
  // side.
  EXPECT_FLOAT_EQ(PositionOf(transformed), 1.99F);
  EXPECT_FALSE(curse(OnHitting, transformed));
}

TEST_F(Perks, SpawningStopsAtUnitLimit) {
  UnitStats& mother =
      Card(Left, {R"({"Event": "OnHitting", "Type": "SpawnUnit", "UnitId": "child", "PositionOffset": 1, "Count": 3})",
                  R"({"Event": "OnAttacking", "Type": "SpawnUnit", "UnitId": "nobody", "PositionOffset": 1})"});
  auto child = std::make_shared<UnitStats>(mother);
  child->Id = "child";
  mother.SummonableUnits = {child};
  Start();
  int unit = Place(0, 0);
  // No summonable unit has this ID, so the event must pass without creating anything.
  Raise(OnAttacking, unit);
  while (battle->Manager.CanCreateUnit()) battle->Manager.CreateEntity();
  // Frees room for two units, so the last of the three children can't be created.
  battle->Manager.DeleteEntity(100);
  battle->Manager.DeleteEntity(101);
  Raise(OnHitting, unit);
  RememberPositions();
  std::string children;
  for (auto& unitPosition : battle->Lookup.TargetMemory->PlayerSortedPositions()) {
    // Leaves out the mother and the summoner, which are in the same list.
    if (unitPosition.Id != unit && unitPosition.Id != battle->PlayerId)
      children += fmt::format("{}@{:.1f} ", unitPosition.Id, unitPosition.Position);
  }
  // The children take over the freed IDs and stand 0.5 apart.
  EXPECT_EQ(children, "100@0.6 101@1.1 ");
}

// If one of the units can't be pushed, none of them is.
TEST_F(Perks, MovingFrontStopsAtUnmovableUnits) {
  Card(Left, {R"({"Event": "OnMinionPushing", "Type": "MovingFront", "Range": 2})"});
  Card(Right);
  Card(Right).Perks = {"#Unmovable"};
  Start();
  int unit = Place(0, 0), pushed = Place(1, 0.5F), far = Place(1, 2);
  Raise(OnMinionPushing, unit);
  EXPECT_FLOAT_EQ(PositionOf(pushed), 0.1F);
  EXPECT_EQ(HealthOf(pushed), 90);
  // This unit stands exactly at the range of 2, which is no longer included.
  EXPECT_EQ(PositionOf(far), 2);
  EXPECT_TRUE(battle->Lookup.Moving.Has(unit));
  // The new unit stands at 1, within the range, so the second push must neither move nor hurt the
  // one that was pushed before.
  Place(2, 1);
  Raise(OnMinionPushing, unit);
  EXPECT_EQ(HealthOf(pushed), 90);
}

TEST_F(Perks, JumpStopsBeforeSummoner) {
  Card(Left, {R"({"Event": "OnMinionThinking", "Type": "JumpForward", "TriggerRange": 100, "Distance": 100})"});
  Card(Right);
  Start();
  // No opposing unit is placed, so the summoner alone limits the jump, whose distance of 100 is
  // far longer than the lane.
  int unit = Place(0, 0);
  Raise(OnMinionThinking, unit);
  EXPECT_EQ(PositionOf(unit), 7);
  battle->Lookup.Position[unit] = 0;
  Raise(OnMinionThinking, unit);  // The perk acts only once.
  EXPECT_EQ(PositionOf(unit), 0);
}

TEST_F(Perks, EnergyBackfireAffectsOriginalSummoner) {
  Card(Left, {R"({"Event": "OnMinionDying", "Type": "EnergyBackfire", "LostEnergy": 2})"});
  Start();
  int own = Place(0, 0), stolen = Place(0, 1);
  auto energy = [&](int summoner) { return battle->Lookup.Charging[summoner].CurrentCharge; };
  // No step runs in this test, so no energy is regained between the checks: 10 - 2 is 8.
  Hit(own, 100);
  EXPECT_EQ(energy(battle->PlayerId), 8);
  // Mind control changes the team of the unit, but the loss must still hit the summoner who played
  // it.
  battle->Lookup.StatusManager->AddStatus(stolen, UnitStatuses::MindControl, 1000, 0, 0);
  EXPECT_EQ(battle->Lookup.Team[stolen], Right);
  Hit(stolen, 100);
  EXPECT_EQ(energy(battle->PlayerId), 6);
  EXPECT_EQ(energy(battle->EnemyId), 10);
}

// One unit dies because the other takes revenge, and each death triggers the next revenge.
TEST_F(Perks, MutuallyCausedDeathsTerminate) {
  Card(Left, {R"({"Event": "OnMinionDying", "Type": "RandomTargetting", "BonusRange": 4, "FrontOnly": false})"})
      .Health = 0;
  Card(Right, {R"({"Event": "OnMinionDying", "Type": "Revenge", "Ratio": 2})"});
  Start();
  int dying = Place(0, 0), other = Place(1, 1);
  // The main point is that this call returns at all, as deaths that kept causing each other would
  // recurse without end.
  Hit(dying, 1);
  EXPECT_EQ(HealthOf(dying), 0);
  EXPECT_EQ(HealthOf(other), 100);
}

TEST_F(Perks, BouncingProjectileHitsNextTargets) {
  UnitStats& archer =
      Card(Left, {R"({"Event": "OnHitting", "Type": "BouncingProjectile", "Bounces": 3, "BounceRange": 1})"});
  archer.Ranged = true;
  archer.Range = 2;
  archer.ProjectileSpeed = 0.01F;
  Card(Right);
  Start();
  int unit = Place(0, 0);
  int targets[] = {Place(1, 1), Place(1, 2), Place(1, 3), Place(1, 4), Place(1, 5)};
  battle->Lookup.Factory->CreateProjectile(unit, targets[0]);
  // The archer is gone before its projectile lands, so damage and bounces must not depend on the
  // living unit.
  battle->Manager.DeleteEntity(unit);
  RunUntil(1500);
  for (int target : targets) log += fmt::format("{} ", HealthOf(target));
  // The three hits include the first target. The units stand 1 apart, which is just within the
  // range of a bounce.
  EXPECT_EQ(log, "90 90 90 100 100 ");
}

// The regular arrow flies to the nearest opponent, so the additional ones go to those behind it.
TEST_F(Perks, AdditionalArrowsHitOtherTargets) {
  // Creates cards 0 and 1 for an archer on the left and its opponents, and cards 2 and 3 for the
  // mirrored case.
  for (CombatSide side : {Left, Right}) {
    Card(side, {R"({"Event": "OnAttacking", "Type": "Multishot", "Shots": 3, "BonusRange": 0})"}).Range = 5;
    Card(FlipSide(side));
  }
  for (size_t card : {0U, 2U}) {
    Start();
    // Mirrors the positions, so that both directions share one expectation.
    float forward = card == 0 ? 1 : -1;
    int archer = Place(card, 0);
    for (int distance : {-1, 1, 2, 3, 4}) Place(card + 1, float(distance) * forward);  // One has passed the archer.
    // Raises the event alone, so the regular arrow to the opponent at 1 is never created and just
    // the two additional ones exist.
    Raise(OnAttacking, archer);
    std::vector<float> distances;
    for (int entity = 0; entity < Lib::ECS::EntityCapacity; entity++) {
      if (battle->Lookup.Projectile.Has(entity))
        distances.push_back(battle->Lookup.Projectile[entity].TargetPos * forward);
    }
    // The opponent at -1 is behind the archer and is ignored, and the one at 4 is left over after
    // three shots.
    EXPECT_EQ(distances, (std::vector<float>{2, 3}));
  }
}

TEST_F(Perks, MoleriderDamagesUnitsAboveIt) {
  Card(
      Left,
      {R"({"Event": "OnMinionThinking", "Type": "Molerider", "KnockbackRange": 0, "DamageRatio": 1, "StunDuration": 2})",
       R"({"Event": "OnSearchingForTarget", "Type": "IgnoreUnits"})"})
      .CanLeaveBattlefield = true;
  Card(Right);
  Start();
  int rider = Place(0, 0), met = Place(1, 2), behind = Place(1, -2);
  // With more health, the rider survives until the test kills it.
  battle->Lookup.Health[rider] = 1000;
  // Counts the barrels by the type of their effect, as they are separate entities and not part of
  // the rider.
  auto barrels = [&] {
    int count = 0;
    for (int i = 0; i < Lib::ECS::EntityCapacity; i++) {
      count += battle->Lookup.EffectStats.Has(i) && battle->Lookup.EffectStats[i]->Type == "Barrel";
    }
    return count;
  };
  RunUntil(2500);
  // The damage ratio of 1 means the attack of 10, dealt once although the rider keeps moving.
  EXPECT_EQ(HealthOf(met), 90);
  EXPECT_TRUE(Has(met, UnitStatuses::Slow));
  EXPECT_EQ(HealthOf(behind), 100);
  EXPECT_EQ(barrels(), 1);
  Hit(rider, 2000);  // The barrel disappears when its unit dies.
  // One more step is enough for the barrel to notice the death.
  RunUntil(2533);
  EXPECT_EQ(barrels(), 0);
}

}  // namespace App::Battle
