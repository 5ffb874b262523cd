/*
 * Checks perks that act on a timer, and some battle rules around them, by running a battle to
 * fixed times or by raising skill events by hand. A timed perk is composed of parts that share a
 * skill slot: one sets a due time within a range, one winds up when that time has come, and the
 * last one acts. Tests of the whole cycle use AddCaster, and Watch logs how slot 0 changes. Others
 * put the slot into the state they need with ScheduleReady or ScheduleTrigger and then call Raise.
 */
#include "fight.h"

namespace App::Battle {
namespace {

constexpr const char* schedule =
    R"({"Event": "OnMinionThinking", "Type": "TimedScheduling", "MinTime": 1, "MaxTime": 2})";
constexpr const char* trigger = R"({"Event": "OnMinionThinking", "Type": "TimedSelfTrigger"})";
constexpr const char* lightning =
    R"({"Event": "OnMinionThinking", "Type": "TimedCastSpell", "SpellType": "Lightning1"})";

struct TimedPerks : Fight {
  // Adds a unit that doesn't move and can cast Lightning.
  void AddCaster(std::initializer_list<std::string> perks) {
    UnitStats& card = Card(Left, perks);
    card.Speed = 0.0000001F;
    // The Id has to match the SpellType in the lightning perk. It is also the name that appears in
    // the log.
    auto spell = std::make_shared<EffectStats>();
    spell->Id = "Lightning1";
    spell->Type = "Lightning";
    card.CastableEffects = {spell};
  }
  // Logs when the schedule of the entity's first perk changes, and to what time. Also logs when effects end.
  void Watch(int entity) {
    battle->Lookup.SkillLogic->OnEvaluated.Add([this, entity](const Skills::SkillContext& context) {
      if (context.Source != entity || context.SkillEvent != Skills::SkillEvents::OnMinionThinking) return;
      int due = battle->Lookup.ActiveSkill.Slot(entity, 0).NextTime;
      if (due != lastDue) log += std::to_string(context.RunContext->TotalTime) + " for " + std::to_string(due) + ", ";
      lastDue = due;
    });
    battle->Lookup.EffectForwarder->OnEffectEnded.Add([this](int, int, const EffectStats& effect) {
      log += effect.Id + " over at " + std::to_string(battle->PlayTime) + ", ";
    });
  }
  std::string log;
  // Starts at 0, the time of a slot without a schedule, so nothing is logged until the first real
  // due time.
  int lastDue = 0;
};

}  // namespace

TEST_F(TimedPerks, ScheduleTriggerAndAct) {
  AddCaster({Composed({schedule, trigger, lightning})});
  Play();
  Watch(Unit());
  RunUntil(5850);
  // In milliseconds: at 1155 the schedule picks 2823, which is 1668 later and so within 1 to 2
  // seconds. At 2838 the wind-up begins and lasts 400, until 3238. The perk acts at 3250, which
  // resets the slot to 0, and at 4250 the next round begins.
  EXPECT_EQ(
      log,
      "1155 for 2823, 2838 for 3238, 3250 for 0, 4250 for 5390, Lightning1 over at 4257, 5412 for 5812, 5841 for 0, ");
}

TEST_F(TimedPerks, NeedASharedSlot) {
  AddCaster({schedule, trigger, lightning});
  Play();
  Watch(Unit());
  RunUntil(10000);
  // As separate perks, each part has its own slot. The trigger never sees the due time 2823, so
  // slot 0 stays as it is and no lightning is cast.
  EXPECT_EQ(log, "1155 for 2823, ");
}

// The unit never has a target. The missing target must not be mistaken for entity 0, which is a summoner.
TEST_F(TimedPerks, ExecutionWithoutTargetDoesNothing) {
  AddCaster({Composed({schedule, trigger, R"({"Event": "OnMinionThinking", "Type": "TimedExecute"})"})});
  Play();
  int casts = 0;
  // Only casts with an empty target list count, so the test also fails if the perk never acts.
  battle->Lookup.EffectForwarder->OnUnitAoECast.Add([&](auto&, int, auto& targets) { casts += targets.Empty(); });
  battle->Lookup.DamageApplicator->OnDamaged.Add([](int entity, int) { ADD_FAILURE() << entity << " was damaged"; });
  RunUntil(8000);
  EXPECT_GE(casts, 2);
}

// TargetMemory is only updated at the beginning of a step, so it still contains the removed unit.
TEST_F(TimedPerks, HealingSkipsRemovedUnits) {
  Card(Left, {R"({"Event": "OnHitting", "Type": "HealFirst", "HealedHPRatio": 0.5})"});
  Card(Left);
  Start();
  int healer = Place(0, 0), friendly = Place(1, 3);
  battle->Manager.DeleteEntity(friendly);
  // No step may run between the deletion and Raise, because it would refresh the remembered
  // targets and the test would prove nothing.
  battle->Lookup.ActiveSkill.ScheduleTrigger(healer, 0, 0);
  battle->Lookup.EffectForwarder->OnUnitCast.Add([](auto&, int, int) { ADD_FAILURE(); });
  Raise(Skills::SkillEvents::OnHitting, healer, battle->EnemyId);
}

TEST_F(TimedPerks, TriggerWithoutTargetKeepsTheUnitsTarget) {
  Card(Left, {R"({"Event": "OnMinionThinking", "Type": "TimedOneTimeTrigger"})"});
  Start();
  int unit = Place(0, 0);
  battle->Lookup.Target.AddComponent(unit, battle->EnemyId);
  // The slot is made ready again each time, so that the perk has a chance to act in every round.
  // Raise gets no target.
  for (int i = 0; i < 3; i++) {
    battle->Lookup.ActiveSkill.ScheduleReady(unit, 0, 0);
    Raise(Skills::SkillEvents::OnMinionThinking, unit);
    EXPECT_EQ(battle->Lookup.Target[unit], battle->EnemyId);
  }
}

// The fire hits units, and each hit triggers the next potion.
TEST_F(TimedPerks, AlchemistWithoutCooldownTerminates) {
  UnitStats& card =
      Card(Left, {Composed({R"({"Event": "OnHitting", "Type": "TimedScheduling", "MinTime": 0, "MaxTime": 0})",
                            R"({"Event": "OnHitting", "Type": "TimedSelfTrigger"})",
                            R"({"Event": "OnHitting", "Type": "TimedAlchemist", "HealWeight": 9, "HealRatio": 0,
                                              "FireWeight": 9, "FireRatio": 0, "SlowWeight": 9, "Explodes": false})"})});
  // With these at 0 and a schedule from 0 to 0, no waiting time slows the chain down.
  card.AttackTiming = card.AttackCooldown = 0;
  Card(Right).Speed = 0;
  Start();
  int alchemist = Place(0, 0);
  for (int i = 0; i < 12; i++) Place(1, 1);
  battle->Lookup.Aura.AddAura(alchemist, {.AuraType = AuraTypes::FireAura, .Range = 9});
  // A chain without an end would keep this single update from returning.
  battle->Update(BattleLogic::FRAME_LIMIT_MS);
  // The first aura, and at most one more for each of the 13 entities that were hit.
  EXPECT_LE(battle->Lookup.Aura[alchemist].size(), 14U);
}

TEST_F(TimedPerks, BuildersCantBeTransformed) {
  Card(Left,
       {R"({"Event": "OnAttacking", "Type": "TransformUnit", "UnitId": "chick", "EffectName": "", "RarityBonus": 0,
                  "FlipSides": false})"});
  auto chick = std::make_shared<UnitStats>();
  chick->Id = "chick";
  chick->Health = 1;
  UnitStats& tower = Card(Left);
  tower.BuilderRange = 5;
  Start();
  int unit = Place(0, 0);
  battle->Lookup.Stats[unit]->SummonableUnits = {chick};
  // The builder is created directly from the tower's stats, on the same side as the unit that
  // attacks it.
  int builder = battle->Lookup.Factory->CreateUnit(battle->PlayerId, battle->Lookup.Stats[Place(1, 0)]);
  battle->Lookup.Target.AddComponent(unit, builder);
  Raise(Skills::SkillEvents::OnAttacking, unit, builder);
  // A transformation would have replaced the builder, so it must still have its health.
  EXPECT_TRUE(battle->Lookup.Health.Has(builder));
}

TEST_F(TimedPerks, CardIsAvailableAgainIfSpawnFails) {
  Card(Left);
  Start();
  RunUntil(297);
  BattleUiButtonModel* button = battle->GetBattleModel(battle->PlayerId)->UnitButtons()[0];
  button->Use();
  // Takes every free entity after the button was used but before the next steps, so that the spawn
  // finds no room. The entities are freed again before the check, so a lack of room can't be what
  // blocks the button.
  std::vector<int> crowd;
  while (battle->Manager.CanCreateEntity()) crowd.push_back(battle->Manager.CreateEntity());
  RunUntil(363);
  for (int entity : crowd) battle->Manager.DeleteEntity(entity);
  EXPECT_TRUE(button->Available());
}

}  // namespace App::Battle
