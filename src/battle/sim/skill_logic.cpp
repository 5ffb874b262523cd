#include "battle/sim/skill_logic.h"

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
  std::shared_ptr<UnitStats> stats = lookup.Stats[entity];  // A perk can turn the unit into another.
  for (const SkillTable::SlotTrigger& entry : stats->Skills.At(context.SkillEvent)) {
    if (entry.Trigger->Source != source) continue;
    context.SpaceId = entry.SlotId;
    entry.Trigger->Execute(context);
  }
}

}  // namespace App::Battle::Skills
