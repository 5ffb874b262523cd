#include "fight.h"

namespace App::Battle {
namespace {

constexpr const char* schedule =
    R"({"Event": "OnMinionThinking", "Type": "TimedScheduling", "MinTime": 1, "MaxTime": 2})";
constexpr const char* trigger = R"({"Event": "OnMinionThinking", "Type": "TimedSelfTrigger"})";
constexpr const char* lightning =
    R"({"Event": "OnMinionThinking", "Type": "TimedCastSpell", "SpellType": "Lightning1"})";

struct TimedPerks : Fight {
  // A unit that stays where it is and can cast Lightning.
  void AddCaster(std::initializer_list<std::string> perks) {
    UnitStats& card = Card(Left, perks);
    card.Speed = 0.0000001F;
    auto spell = std::make_shared<EffectStats>();
    spell->Id = "Lightning1";
    spell->Type = "Lightning";
    card.CastableEffects = {spell};
  }
  // Tells when the schedule of its first perk moves on, and to what time; and when effects end.
  void Watch(int entity) {
    battle->Lookup.SkillLogic->OnAnswered.Add([this, entity](const Skills::SkillContext& context) {
      if (context.Source != entity || context.SkillEvent != Skills::SkillEvents::OnMinionThinking) return;
      int due = battle->Lookup.ActiveSkill.Slot(entity, 0).NextTime;
      if (due != lastDue) story += std::to_string(context.RunContext->TotalTime) + " for " + std::to_string(due) + ", ";
      lastDue = due;
    });
    battle->Lookup.EffectForwarder->OnEffectEnded.Add([this](int, int, const EffectStats& effect) {
      story += effect.Id + " over at " + std::to_string(battle->PlayTime) + ", ";
    });
  }
  std::string story;
  int lastDue = 0;
};

}  // namespace

TEST_F(TimedPerks, PickATimeWindUpAndAct) {
  AddCaster({Composed({schedule, trigger, lightning})});
  Play();
  Watch(Unit());
  RunUntil(5850);
  EXPECT_EQ(
      story,
      "1155 for 2823, 2838 for 3238, 3250 for 0, 4250 for 5390, Lightning1 over at 4257, 5412 for 5812, 5841 for 0, ");
}

TEST_F(TimedPerks, DoNothingInSeparateSlots) {
  AddCaster({schedule, trigger, lightning});
  Play();
  Watch(Unit());
  RunUntil(10000);
  EXPECT_EQ(story, "1155 for 2823, ");
}

// The unit never had a target. Summoners are the first entities: nobody may take number 0 for one.
TEST_F(TimedPerks, AnExecutionWithoutTargetHurtsNobody) {
  AddCaster({Composed({schedule, trigger, R"({"Event": "OnMinionThinking", "Type": "TimedExecute"})"})});
  Play();
  int casts = 0;
  battle->Lookup.EffectForwarder->OnUnitAoECast.Add([&](auto&, int, auto& targets) { casts += targets.Empty(); });
  battle->Lookup.DamageApplicator->OnDamaged.Add([](int entity, int) { ADD_FAILURE() << entity << " was hurt"; });
  RunUntil(8000);
  EXPECT_GE(casts, 2);
}

}  // namespace App::Battle
