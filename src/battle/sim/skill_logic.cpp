#include "battle/sim/skill_logic.h"

namespace App::Battle::Skills {

SkillLogic::Answer SkillLogic::Evaluate(SkillEvents event, int source, int target, const Lib::ECS::RunContext& run,
                                        int value) {
  // Back into the pool also when a perk fails.
  struct Lease {
    std::vector<std::unique_ptr<SkillContext>>& pool;
    std::unique_ptr<SkillContext> context;
    ~Lease() { pool.push_back(std::move(context)); }
  };
  if (pool.empty()) pool.push_back(std::make_unique<SkillContext>());
  Lease lease{pool, std::move(pool.back())};
  pool.pop_back();

  SkillContext& context = *lease.context;
  std::vector<int> targets = std::move(context.EffectTargets);
  targets.clear();
  context = {.SkillEvent = event, .Source = source, .Target = target, .Value = value,
             .EffectTargets = std::move(targets), .RunContext = &run, .Lookup = &lookup};
  RunTriggers(source, context, true);
  RunTriggers(context.Target, context, false);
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
