#include "battle/sim/skill_logic.h"

#include <fmt/format.h>

#include "base/logging.h"

namespace App::Battle::Skills {

namespace {

struct DepthGuard {
  explicit DepthGuard(int& depth) : depth(depth) { depth++; }
  ~DepthGuard() { depth--; }
  int& depth;
};

}  // namespace

void SkillLogic::Evaluate(SkillEvents event, int source, const Lib::ECS::RunContext& run, Result& answer) {
  // One death can bring the next, but not more often than there is somebody to die.
  if (depth == Lib::ECS::EntityCapacity) {
    Dbg::Logging::Get("skills").Error(fmt::format("Perks set each other off without end: {} by {} on {}.",
                                                  NameOf(event), lookup.GetDescOfEntity(source),
                                                  lookup.GetDescOfEntity(answer.Target)));
    return;
  }
  DepthGuard nesting(depth);
  SkillContext context;  // With a list of initial values, g++ would clear the long list in it too.
  context.SkillEvent = event;
  context.Source = source;
  context.Target = answer.Target;
  context.Value = answer.Value;
  context.RunContext = &run;
  context.Lookup = &lookup;
  RunTriggers(source, context, true);
  RunTriggers(context.Target, context, false);
  OnEvaluated(context);
  answer = {context.Target, context.Value, context.Interrupting};
}

void SkillLogic::RunTriggers(int entity, SkillContext& context, bool source) {
  if (!HasListener(context.SkillEvent, entity)) return;
  int other = context.Target;                      // A perk can choose another one.
  const UnitStats& stats = *lookup.Stats[entity];  // Even when it dies now, the unit keeps its number for a while.
  for (const SkillTable::SlotTrigger& entry : stats.Skills.At(context.SkillEvent)) {
    if (entry.Trigger->Source != source) continue;
    context.Owner = entity;
    context.SpaceId = entry.SlotId;
    try {
      if (entry.Trigger->Execute(context))
        OnPerkActed(stats.Skills.PerkAt(entry.SlotId), context.SkillEvent, entity, source ? other : context.Source);
    } catch (const std::exception& error) {
      Dbg::Logging::Get("skills").Error(fmt::format(
          "{} during skill evaluation: {} by {} on {}, perk {} of {}", error.what(), NameOf(context.SkillEvent),
          lookup.GetDescOfEntity(context.Source), lookup.GetDescOfEntity(context.Target), entry.SlotId, stats.Id));
      throw;
    }
  }
}

}  // namespace App::Battle::Skills
