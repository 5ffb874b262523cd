#include "battle/sim/skill_logic.h"

#include <fmt/format.h>

#include "base/logging.h"

namespace App::Battle::Skills {

SkillLogic::Answer SkillLogic::Evaluate(SkillEvents event, int source, int target, const Lib::ECS::RunContext& run,
                                        int value) {
  SkillContext context{.SkillEvent = event, .Source = source, .Target = target, .Value = value, .RunContext = &run,
                       .Lookup = &lookup};
  RunTriggers(source, context, true);
  RunTriggers(context.Target, context, false);
  OnAnswered(context);
  return {context.Target, context.Value, context.Interrupting};
}

void SkillLogic::RunTriggers(int entity, SkillContext& context, bool source) {
  if (!Hears(context.SkillEvent, entity)) return;
  const UnitStats& stats = *lookup.Stats[entity];  // Even when it dies now, the unit keeps its number for a while.
  for (const SkillTable::SlotTrigger& entry : stats.Skills.At(context.SkillEvent)) {
    if (entry.Trigger->Source != source) continue;
    context.SpaceId = entry.SlotId;
    try {
      entry.Trigger->Execute(context);
    } catch (const std::exception& error) {
      Dbg::Logging::Get("skills").Error(fmt::format(
          "{} during skill evaluation: {} by {} on {}, perk {} of {}", error.what(), NameOf(context.SkillEvent),
          lookup.GetDescOfEntity(context.Source), lookup.GetDescOfEntity(context.Target), entry.SlotId, stats.Id));
      throw;
    }
  }
}

}  // namespace App::Battle::Skills
