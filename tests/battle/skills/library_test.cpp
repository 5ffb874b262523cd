/*
 * Calls conditions, target selectors and effect logic directly instead of waiting for a battle to
 * trigger them. The fixture starts a battle with one unit at position 0, and Context wraps this
 * unit into the SkillContext that the building blocks read and write. Selectors store their choice
 * in the context, which Targets turns into text for comparison. Counters, in contrast, live in the
 * skill slots of a unit and therefore outlast a context.
 */
#include <fmt/format.h>

#include "battle/skills/actions.h"
#include "battle/skills/effect_scripts.h"
#include "battle/skills/targets.h"
#include "fight.h"

namespace App::Battle::Skills {
namespace {

// Tests the building blocks of perks, in cases that complete perks don't cover.
struct PerkParts : Fight {
  // Card 0 belongs to the left side and card 1 to the right, which is what the indexes in later
  // calls of Place refer to. The cards have to be added before Start, which builds the teams from
  // them.
  PerkParts() {
    Card(Left);
    Card(Right);
    Start();
    source = Place(0, 0);
  }
  SkillContext Context(int target = -1) {
    // The context points to the fixture's clock and lookup, so a later change of now is visible
    // through it.
    return {.Source = source, .Target = target, .Owner = source, .RunContext = &now, .Lookup = &battle->Lookup};
  }
  std::string Targets(const SkillContext& context) {
    // Writes the single target, a colon and then the positions of the list in its stored order.
    // "-1: 1 2" means no single target and two entities at 1 and 2.
    std::string text = std::to_string(context.EffectTarget) + ":";
    for (int entity : context.EffectTargets) text += fmt::format(" {}", battle->Lookup.Position[entity]);
    return text;
  }
  int source;
};

}  // namespace

TEST_F(PerkParts, CountersPassAtTheirLimit) {
  // The unit has no perks and thus no slots, so the counter needs one to be created.
  battle->Lookup.ActiveSkill.InitSkillSpace(source, 1);
  // Each digit is one check. With a limit of 3, the third check passes; Repeat starts over and
  // passes again at the sixth, and StayEnabled keeps passing from the third on. A limit of 0 never
  // passes, even with Repeat.
  for (auto [counter, passes] : {std::pair{ConditionCounter{.Limit = 3}, "001000"},
                                 {ConditionCounter{.Limit = 3, .Repeat = true}, "001001"},
                                 {ConditionCounter{.Limit = 3, .StayEnabled = true}, "001111"},
                                 {ConditionCounter{.Limit = 1}, "100000"},
                                 {ConditionCounter{.Limit = 0, .Repeat = true}, "000000"}}) {
    SkillContext context = Context();
    // The slot keeps its value between the cases, so it has to be cleared.
    battle->Lookup.ActiveSkill.Slot(source, 0).Counter = 0;
    std::string passed;
    for (int i = 0; i < 6; i++) passed += counter.Check(context) ? '1' : '0';
    EXPECT_EQ(passed, passes);
  }
  SkillContext context = Context();
  battle->Lookup.ActiveSkill.Slot(source, 0).Counter = 2;
  EXPECT_TRUE((ConditionIfCounter{2, NumericOperators::GreaterOrEqual}.Check(context)));
  EXPECT_FALSE((ConditionIfCounter{2, NumericOperators::Lesser}.Check(context)));
}

// The attacker may have no slots, or slots of other perks.
TEST_F(PerkParts, CounterOfTargetIsIndependentOfAttacker) {
  int struck = Place(1, 1);
  SkillTable& skills = battle->Lookup.Stats[struck]->Skills;
  // The skill is added after the unit has been created, so its slot has to be set up separately
  // below.
  skills.Add(skills.GetNewSlotId("Answer"), SkillEvents::OnHitting,
             WhenTarget(ConditionCounter{.Limit = 2, .Repeat = true}, SkillInterrupt{}));
  battle->Lookup.ActiveSkill.InitSkillSpace(struck, 1);
  std::string answered;
  for (int i = 0; i < 4; i++) answered += Raise(SkillEvents::OnHitting, source, struck).Interrupting ? '1' : '0';
  // The counter has a limit of 2 and repeats, so every second hit is interrupted. The source has
  // no slots here, so the count must come from the struck unit.
  EXPECT_EQ(answered, "0101");
}

TEST_F(PerkParts, AreaExcludesItsEndAndKeepsFarthestTargets) {
  for (float position : {-2.0F, 1.0F, 1.5F, 2.0F}) Place(1, position);
  SkillContext context = Context();
  SkillTargetAoE{.Range = 2}.Execute(context);
  // The area reaches from -2, which is included, to 2, which is not.
  EXPECT_EQ(Targets(context), "-1: -2 1 1.5");
  SkillTargetAoE{.Range = 5, .Count = 2}.Execute(context);
  // Of the four enemies within range, the two farthest ahead remain. The one at -2 is just as
  // distant as the one at 2, but lies behind. Each selection also replaces the previous one in the
  // context.
  EXPECT_EQ(Targets(context), "-1: 1.5 2");
  SkillTargetAoE{.Range = 5, .Side = RelativeSides::Same}.Execute(context);
  EXPECT_EQ(Targets(context), "-1: 0");
  SkillTargetAoE{.Range = 5, .Side = RelativeSides::Same, .IgnoreSource = true}.Execute(context);
  EXPECT_EQ(Targets(context), "-1:");
  SkillTargetAoE{.Range = 5, .CenterAroundTarget = true}.Execute(context);  // There is no target.
  EXPECT_EQ(Targets(context), "-1:");
}

// The number of random numbers that are drawn is part of the rules.
TEST_F(PerkParts, DrawsRandomNumbersOnlyWhenNeeded) {
  for (float position : {1.0F, 2.0F, 3.0F}) Place(1, position);
  BattleRandom& rng = battle->Rng;
  // Counts the draws of an action by replaying a copy of the generator from before it, until that
  // copy yields the number that would come next now. After two draws, the third number of the copy
  // matches and the count is 2.
  auto draws = [&](auto action) {
    BattleRandom before = rng;
    SkillContext context = Context();
    action.Execute(context);
    int count = 0;
    // Peeks at the next number through a temporary copy, so that counting doesn't advance the
    // battle's own generator.
    for (int next = BattleRandom(rng).Next(); before.Next() != next; count++) {
    }
    return std::to_string(count) + " " + Targets(context);
  };
  SkillTargetAoE all{.Range = 5};
  // If everyone in range is chosen anyway, nothing is drawn. Choosing two of three takes two
  // draws, and an empty area none.
  EXPECT_EQ(draws(SkillTargetRandomAoE{all, 3}), "0 -1: 1 2 3");
  // Which two are chosen depends on the seed, so the comparison stops before the positions.
  EXPECT_EQ(draws(SkillTargetRandomAoE{all, 2}).substr(0, 5), "2 -1:");
  EXPECT_EQ(draws(SkillTargetRandomAoE{{.Range = 0.5F}, 1}), "0 -1:");
  EXPECT_EQ(draws(SkillTargetLocalizedRandomAoE{all, 0}).substr(0, 1), "1");
  EXPECT_EQ(draws(SkillTargetLocalizedRandomAoE{all, 1}), "1 -1: 1 2 3");
  // A branch with a chance of 0 still costs a draw, but its action doesn't run.
  EXPECT_EQ(draws(SkillRandomBranch{Branch{0, SkillTargetSelf{}}}), "1 -1:");
}

// The entity may have died, or may not exist.
TEST_F(PerkParts, ConditionsFailForMissingTargets) {
  int dead = Place(1, 1);
  battle->Lookup.Health.RemoveComponent(dead);
  // Covers no entity, a summoner, which isn't a unit, and a unit that has lost its health but
  // still has its stats.
  for (int target : {-1, battle->EnemyId, dead}) {
    SCOPED_TRACE(target);
    SkillContext context = Context(target);
    EXPECT_FALSE(ConditionIsUnit{}.Check(context));
    EXPECT_FALSE(ConditionIsProjectile{}.Check(context));
    EXPECT_FALSE(ConditionUnitIdMatch{"nobody"}.Check(context));
    EXPECT_FALSE(ConditionHasPerk{"Champion"}.Check(context));
    EXPECT_FALSE(ConditionStatusMatch{UnitStatuses::Slow}.Check(context));
    EXPECT_FALSE(ConditionUnstoppable{}.Check(context));
    EXPECT_FALSE((ConditionHealthLevel{1}.Check(context)));
    EXPECT_FALSE(mobile->Passes(target, battle->Lookup));
    EXPECT_FALSE(wounded->Passes(target, battle->Lookup));
    // The exception: this filter accepts the dead unit, but neither the summoner nor a missing
    // entity.
    EXPECT_EQ(FilterUnitHealth(1).Passes(target, battle->Lookup), target == dead);
  }
}

TEST_F(PerkParts, RangeConditionsRespectTheirLimits) {
  battle->Lookup.Position[source] = -5;
  SkillContext context = Context(Place(1, -4));
  EXPECT_TRUE((ConditionPlayerInRange{RelativeSides::Same, 3}.Check(context)));
  // The distance of 1 equals the range of the unit, which isn't enough here. An extra 0.1 makes
  // the condition pass.
  EXPECT_FALSE(ConditionTargetInRange{}.Check(context));
  EXPECT_TRUE(ConditionTargetInRange{.ExtraRange = 0.1F}.Check(context));
  EXPECT_FALSE((ConditionTargetInRange{.ExtraRange = 0, .Any = true}.Check(context)));
  EXPECT_FALSE(ConditionCurrentTargetInRange{}.Check(context));
  battle->Lookup.Target.AddComponent(source, context.Target);
  // The distance is still 1, so this condition includes its limit. Before, it failed because the
  // unit had no current target.
  EXPECT_TRUE(ConditionCurrentTargetInRange{}.Check(context));
}

TEST_F(PerkParts, StatusHexAffectsAllEnemiesForItsDuration) {
  int hexed = Place(1, 7);
  int effect = battle->Lookup.Factory->CreateEffect(Left, 0, std::make_shared<EffectStats>());
  // The logic is driven by hand: the test sets the clock and calls Update, and the created effect
  // merely serves as its entity.
  Processors::EffectLogic::StatusHex hex(battle->Lookup, UnitStatuses::Slow, 1000, 0);
  hex.Update(now, effect);
  // The enemy is 7 away from the effect, so distance plays no role.
  EXPECT_TRUE(battle->Lookup.StatusSlow.Has(hexed));
  EXPECT_FALSE(battle->Lookup.StatusSlow.Has(source));
  EXPECT_FALSE(hex.IsFinished(now, effect));
  now.TotalTime = 1001;
  hex.Update(now, effect);
  EXPECT_TRUE(hex.IsFinished(now, effect));
}

}  // namespace App::Battle::Skills
