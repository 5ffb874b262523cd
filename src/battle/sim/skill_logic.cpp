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

void SkillLogic::Evaluate(SkillEvents event, int source, const Lib::ECS::RunContext& runContext, Result& result) {
  // Perks can trigger each other, for example if one death causes the next. But there can't be more deaths than
  // entities, so a longer chain must be endless.
  if (depth == Lib::ECS::EntityCapacity) {
    Dbg::Logging::Get("skills").Error(fmt::format("Perks trigger each other endlessly: {} by {} on {}.", NameOf(event),
                                                  lookup.GetDescOfEntity(source),
                                                  lookup.GetDescOfEntity(result.Target)));
    return;
  }
  DepthGuard nesting(depth);
  SkillContext context;  // Don't use designated initialisers: with them, g++ also clears EffectTargets.
  context.SkillEvent = event;
  context.Source = source;
  context.Target = result.Target;
  context.Value = result.Value;
  context.RunContext = &runContext;
  context.Lookup = &lookup;
  RunTriggers(source, context, /*isSource*/ true);
  RunTriggers(context.Target, context, /*isSource*/ false);
  OnEvaluated(context);
  result = {context.Target, context.Value, context.Interrupting};
}

void SkillLogic::RunTriggers(int entity, SkillContext& context, bool isSource) {
  if (!HasListener(context.SkillEvent, entity)) return;
  int originalTarget = context.Target;  // Saved because a perk can change the target.
  // Stays valid even if a perk kills the unit now, because a dead unit keeps its ID for three seconds.
  const UnitStats& stats = *lookup.Stats[entity];
  for (const SkillTable::SlotTrigger& listener : stats.Skills.At(context.SkillEvent)) {
    // A perk reacts either to events caused by its unit or to events that happen to it.
    if (listener.Trigger->Source != isSource) continue;
    context.Owner = entity;
    context.SpaceId = listener.SlotId;
    try {
      if (listener.Trigger->Execute(context))
        OnPerkActed(stats.Skills.PerkAt(listener.SlotId), context.SkillEvent, entity,
                    isSource ? originalTarget : context.Source);
    } catch (const std::exception& error) {
      Dbg::Logging::Get("skills").Error(fmt::format(
          "{} during skill evaluation: {} by {} on {}, perk {} of {}", error.what(), NameOf(context.SkillEvent),
          lookup.GetDescOfEntity(context.Source), lookup.GetDescOfEntity(context.Target), listener.SlotId, stats.Id));
      throw;
    }
  }
}

}  // namespace App::Battle::Skills
