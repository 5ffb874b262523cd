/*
 * Runs single effects in a small battle and checks when they act, whom they touch and when they
 * end. The tests place units next to an effect, advance the battle step by step, and then compare
 * health, statuses or a text log that event listeners have filled. RunUntil stops at the first
 * step that reaches the requested time, so the times in the logs are multiples of 33 ms;
 * RunUntil(1000), for example, ends at 1023. Start has to come first, because it creates the
 * battle that the helpers and listeners use.
 */
#include <fmt/format.h>

#include "battle/sim/ai/placement_evaluator.h"
#include "battle/sim/battle_params.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/processors/moving.h"
#include "battle/sim/status_manager.h"
#include "battle/skills/effect_scripts.h"
#include "fight.h"

namespace App::Battle {
namespace {

struct Effects : Fight {
  // Creates a living unit, which doesn't move.
  int Place(CombatSide side, float position, int health = 100) {
    // The unit gets stats of its own instead of those of a card, so a test can change them, for
    // example by adding a perk, without affecting other units. Unlike Fight::Place, which this
    // method hides, it doesn't refresh TargetMemory.
    auto stats = std::make_shared<UnitStats>();
    stats->Id = "stone";
    stats->Health = health;
    stats->Targettable = true;
    stats->TimeCoefAttack = stats->TimeCoefMovement = 1;
    return battle->Lookup.Factory->SpawnUnitAt(battle->Lookup.GetPlayer(side), stats, position);
  }
  std::shared_ptr<EffectStats> Make(const char* type, int power = 0, float range = 1) {
    auto stats = std::make_shared<EffectStats>();
    // The same string goes into three fields, so listeners can recognize the effect by its ID as
    // well as by its type.
    stats->Id = stats->Name = stats->Type = type;
    stats->Power = power;
    stats->Range = range;
    return stats;
  }
  int Cast(std::shared_ptr<EffectStats> stats, CombatSide side = Left, float position = 0) {
    return battle->Lookup.Factory->CreateEffect(side, position, std::move(stats));
  }
  // Logs when the entity loses or gains health, and how much.
  void WatchHealth(int entity) {
    // The listener is attached to the current battle, so it has to be added again after another
    // Start. It reads PlayTime when the event occurs, which is the time of the step that changed
    // the health.
    battle->Lookup.DamageApplicator->OnDamaged.Add([=, this](int damaged, int amount) {
      if (damaged == entity) log += fmt::format("{} -{}, ", battle->PlayTime, amount);
    });
    battle->Lookup.HealApplicator->OnHealed.Add([=, this](int healed) {
      if (healed == entity) log += fmt::format("{} heal, ", battle->PlayTime);
    });
  }
  // Looks at nothing but the ID, so an effect whose ID has been reused by another entity counts as
  // still running.
  bool IsOver(int effect) const { return !battle->Manager.IsAlive(effect); }
  std::string log;
};

}  // namespace

TEST_F(Effects, SpellsActAfterTheirDelay) {
  struct Case {
    const char* spell;
    int actsAt;
    UnitStatuses status;
  };
  // Units and spell are created at 330 ms, so 462 means a delay of 132 ms or four steps, and 1155
  // means 825 ms.
  for (auto [spell, actsAt, status] : {Case{"FirePillar", 462, UnitStatuses::None},
                                       {"Meteor", 462, UnitStatuses::None},
                                       {"Freeze", 561, UnitStatuses::Frozen},
                                       {"Battlerage", 858, UnitStatuses::Berserk},
                                       {"Invulnerability", 858, UnitStatuses::Invulnerable},
                                       {"Slow", 1155, UnitStatuses::Slow},
                                       {"Poison", 1155, UnitStatuses::Poison},
                                       {"Shield", 1155, UnitStatuses::Invulnerable},
                                       {"Lightning", 1353, UnitStatuses::None}}) {
    SCOPED_TRACE(spell);
    // Each case gets a new battle, which keeps statuses and damage of the previous spell out of
    // the result.
    Start();
    RunUntil(330);
    int friendly = Place(Left, 0);
    int hostile = Place(Right, 0.5F);
    auto stats = Make(spell, 30);
    stats->Duration = 1000;
    int effect = Cast(stats);
    // One step before the expected time nothing may have happened yet. Together with the checks
    // after the next step, this pins the delay to exactly one step.
    RunUntil(actsAt - 33);
    EXPECT_FALSE(IsOver(effect));
    EXPECT_EQ(HealthOf(hostile), 100);
    RunUntil(actsAt);
    EXPECT_TRUE(IsOver(effect));
    // Spells without a status deal their power of 30 at once, so 70 of 100 remain. The others must
    // leave the health alone at this moment.
    EXPECT_EQ(HealthOf(hostile), status == UnitStatuses::None ? 70 : 100);
    if (status == UnitStatuses::None) continue;
    // A hostile status must reach the opponent and spare the friendly unit, and a helpful one the
    // other way round. Both units are within the range of 1, so the side alone decides.
    EXPECT_EQ(battle->Lookup.StatusManager->HasStatus(hostile, status), StatusManager::IsStatusHostile(status));
    EXPECT_EQ(battle->Lookup.StatusManager->HasStatus(friendly, status), !StatusManager::IsStatusHostile(status));
  }
}

TEST_F(Effects, HealingPulsesEverySecond) {
  Start();
  RunUntil(330);
  int wounded = Place(Left, 0, 1000);
  // With 1 of 1000 health, the unit stays far below its maximum, so no pulse is lost because the
  // unit is already healthy.
  battle->Lookup.Health[wounded] = 1;
  WatchHealth(wounded);
  auto stats = Make("Healing", 10);
  stats->Duration = 5000;
  int effect = Cast(stats);
  RunUntil(4818);
  EXPECT_FALSE(IsOver(effect));
  RunUntil(8000);
  // The gaps are 990, 990, 1023 and 990 ms. Pulses are rounded up to a step, but the rounding
  // doesn't add up: the fifth comes 3993 ms after the first.
  EXPECT_EQ(log, "858 heal, 1848 heal, 2838 heal, 3861 heal, 4851 heal, ");
  EXPECT_TRUE(IsOver(effect));
}

TEST_F(Effects, HealingContinuesAfterTargetDies) {
  Start();
  RunUntil(330);
  int target = Place(Left, 0), wounded = Place(Left, 0.5F, 1000);
  battle->Lookup.Health[wounded] = 1;
  auto stats = Make("Healing", 10);
  stats->Duration = 5000;
  // This overload aims at an entity instead of a position, which is what makes the death of the
  // target matter.
  battle->Lookup.Factory->CreateEffect(battle->PlayerId, target, stats);
  RunUntil(1000);
  battle->Lookup.DamageApplicator->ReduceHealth(now, -1, target, 100, false, false);
  RunUntil(4200);
  // The new unit stands at 5, away from the wounded one at 0.5. An effect that still followed the
  // ID would move there and miss the last pulse.
  ASSERT_EQ(Place(Left, 5), target);  // A new unit has reused its ID.
  RunUntil(8000);
  // Five pulses of 10 on top of the initial 1.
  EXPECT_EQ(HealthOf(wounded), 51);
}

TEST_F(Effects, SpellsHardlyDamageSummoners) {
  Start();
  Cast(Make("FirePillar", 30, 100));
  battle->Lookup.GlobalParams->SpellDamageOnPlayers = true;
  RunUntil(1000);
  // A power of 30 takes just 1 from the 100000 health of the summoner.
  EXPECT_EQ(HealthOf(battle->EnemyId), 99999);
  Cast(Make("GroundSpikes", 30, 100));  // The skill of a unit does full damage.
  Cast(Make("FirePillar", 1, 100));
  RunUntil(2000);
  // The spikes take all of their 30 from 99999. The pillar with a power of 1 adds nothing, as its
  // reduced damage rounds down to 0.
  EXPECT_EQ(HealthOf(battle->EnemyId), 99969);
  EXPECT_EQ(HealthOf(battle->PlayerId), 100000);
}

TEST_F(Effects, AcidLeavesPoolThatDamagesRepeatedly) {
  Start();
  RunUntil(330);
  int hostile = Place(Right, 0.5F);
  WatchHealth(hostile);
  auto acid = Make("MonkeyAcid", 5);
  acid->Duration = 1000;
  Cast(acid);
  RunUntil(4000);
  // The pool hurts every 198 ms, which is six steps, and takes 25 in total. The exact log also
  // proves that nothing follows until 4000 ms.
  EXPECT_EQ(log, "924 -5, 1122 -5, 1320 -5, 1518 -5, 1716 -5, ");
}

TEST_F(Effects, HurricanePushesUnits) {
  Start();
  battle->Lookup.GlobalParams->HurricaneSpeed = 0.005F;
  int pushed = Place(Right, 2);
  int rooted = Place(Right, 2.1F);
  battle->Lookup.Stats[rooted]->Perks = {"#Unmovable"};
  int friendly = Place(Left, 2.2F);
  auto stats = Make("Hurricane");
  stats->Duration = 3000;
  int wind = Cast(stats);
  RunUntil(1000);
  // The wind carries the unit along at a fixed distance of 0.2 in front of itself.
  EXPECT_FLOAT_EQ(battle->Lookup.Position[pushed], battle->Lookup.Position[wind] + 0.2F);
  EXPECT_GE(battle->Lookup.Cooldown[pushed], 450);
  EXPECT_EQ(battle->Lookup.Position[rooted], 2.1F);
  EXPECT_EQ(battle->Lookup.Position[friendly], 2.2F);
  RunUntil(2900);
  EXPECT_FLOAT_EQ(battle->Lookup.Position[pushed], 8 - 0.01F);  // The end of the lane.
  EXPECT_FALSE(IsOver(wind));
  RunUntil(3033);
  EXPECT_TRUE(IsOver(wind));
}

// A hurricane stops the movement of a unit, but not its running animation.
TEST_F(Effects, FrozenUnitStopsWalkingAfterHurricane) {
  Start();
  int unit = Place(Right, 1);
  // No step runs between these calls, so AddStatus itself has to end the running animation.
  battle->Lookup.Animation.StartStateTransition(unit, AnimationStates::ToRunning);
  battle->Lookup.StatusManager->AddStatus(unit, UnitStatuses::Frozen, 1000, 0, 0);
  EXPECT_EQ(battle->Lookup.Animation[unit].CurrentState, AnimationStates::ToIdle);
}

// An AI blows away the units that are closest to its own summoner. The hurricane starts behind them.
TEST_F(Effects, AIAimsHurricaneAtItsOwnEnd) {
  Start();
  Lib::ECS::EntityList units;
  for (float position : {-5.5F, 5.5F}) units.Add(Place(Right, position));
  for (CombatSide side : {Left, Right}) {
    AISM::PlacementEvaluator evaluator(battle->Lookup, Cast(Make("Hurricane"), side));
    evaluator.Evaluate(units);
    // Multiplying by the direction of the side mirrors the lane, so one limit serves both: Left
    // needs a position below -5.5 and Right one above 5.5.
    EXPECT_LT(evaluator.BestPosition * Forward(side), -5.5F);
  }
}

TEST_F(Effects, MeteorStormWarnsAndScalesWithLaneLength) {
  Distance = 36;
  Start();
  auto storm = Make("MeteorStorm", 7);
  storm->ChargeUpTime = 6000;
  int entity = Cast(storm, CombatSide::Neutral);
  // Puts the storm into its waiting phase by hand, from which its script takes over.
  battle->Lookup.EffectProgress[entity].Progress = Components::EffectProgress::Waiting;
  battle->Lookup.EffectForwarder->OnEffectProgress.Add([&](int source, int, const EffectStats&, const auto&) {
    // The warnings are the progress events without a source entity, which is given as -1.
    if (source == -1) log += fmt::format("{} ", battle->PlayTime);
  });
  int meteors = 0, last = 0, unhurt = HealthOf(battle->PlayerId);
  battle->Lookup.EffectForwarder->OnEffectEnded.Add([&](int, int, const EffectStats& effect) {
    meteors += effect.Id == "MeteorStormStrike" && effect.Power == 7;
    last = battle->PlayTime;
  });
  RunUntil(60000);
  // The first steps that reach 1000 and 6000 ms, the latter being the end of the charge-up.
  EXPECT_EQ(log, "1023 6006 ");
  EXPECT_EQ(battle->Lookup.GlobalParams->MeteorFrequency, 1500);
  // After the charge-up, 54000 ms remain until 60000, and one meteor per 1500 ms makes 36.
  EXPECT_EQ(meteors, 36);
  EXPECT_GT(last, 58000);
  EXPECT_LT(HealthOf(battle->PlayerId), unhurt);
  EXPECT_FALSE(IsOver(entity));
}

TEST_F(Effects, MeteorStormContinuesAfterSeveralMeteorsWereDue) {
  Start();
  auto storm = Make("MeteorStorm", 7);
  int entity = Cast(storm, CombatSide::Neutral);
  battle->Lookup.EffectProgress[entity].Progress = Components::EffectProgress::Waiting;
  battle->Lookup.GlobalParams->MeteorFrequency = 10;  // Less than a step.
  RunUntil(1000);
  int launched = battle->Lookup.EffectProgress[entity].Progress;
  RunUntil(2000);
  // A step covers about three intervals of 10 ms. About 30 steps lie between the two readings, so
  // a launch in each of them exceeds 20, while a schedule that fell behind and stalled would not.
  EXPECT_GT(battle->Lookup.EffectProgress[entity].Progress, launched + 20);
}

TEST_F(Effects, MeteorSwarmFollowsItsFrequency) {
  Start();
  int meteors = 0;
  battle->Lookup.EffectForwarder->OnEffectEnded.Add(
      [&](int, int, const EffectStats& effect) { meteors += effect.Id == "MeteorStormStrike"; });
  auto swarm = Make("MeteorSwarm", 7);
  swarm->Duration = 2000;
  int spell = Cast(swarm);  // The spell of a card has no frequency.
  RunUntil(3000);
  EXPECT_TRUE(IsOver(spell));
  EXPECT_EQ(meteors, 0);

  // The stats object is shared with the first spell, so it is changed after that one has ended. A
  // duration of 2000 with a meteor every 250 ms gives 8.
  swarm->Frequency = 250;
  Cast(swarm);
  RunUntil(6000);
  EXPECT_EQ(meteors, 8);
}

// Only playing a card requires a free entity. Scripts and perks continue without creating anything, and draw the same
// random numbers as usual.
TEST_F(Effects, EffectsContinueAtEntityLimit) {
  Start();
  // A copy of the generator, which advances independently and shows what the battle should have
  // drawn.
  BattleRandom same = battle->Rng;
  auto swarm = Make("MeteorSwarm", 7);
  swarm->Frequency = 100;
  swarm->Duration = 550;
  Cast(swarm);
  Cast(Make("MonkeyAcid"));
  Cast(Make("SummonUnit"));
  while (battle->Manager.CanCreateEntity()) battle->Manager.CreateEntity();
  RunUntil(1000);
  // The swarm has five full intervals of 100 ms in its 550 ms. Each of these meteors draws a
  // number although it can't be created, while the acid and the summoning draw none.
  for (int i = 0; i < 5; i++) same.Next();
  EXPECT_EQ(battle->Rng.Next(), same.Next());
}

}  // namespace App::Battle
