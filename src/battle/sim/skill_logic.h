#pragma once

#include "battle/sim/component_lookup.h"
#include "battle/sim/ecs/scheduler.h"
#include "battle/sim/stats.h"

namespace App::Battle::Skills {

// One skill event on its way through the perks of those who take part. The perks read it and change it.
struct SkillContext {
  SkillEvents SkillEvent = SkillEvents::None;
  int Source = -1;
  int Target = -1;
  int Value = 0;
  int Value2 = 0;  // These three are the actions' own, from one to the next.
  float FloatValue = 0;
  int Owner = -1;                      // Whose perk runs now: the source's, or the target's that answers it.
  int SpaceId = 0;                     // The skill slot of that perk.
  bool Interrupting = false;           // What raised the event shall not happen.
  int EffectTarget = -1;               // Whom the following actions are about, when it is one.
  Lib::ECS::EntityList EffectTargets;  // When there are several, in the order in which they were found.
  const Lib::ECS::RunContext* RunContext = nullptr;
  ComponentLookup* Lookup = nullptr;
};

// Asks the perks. Nearly every event meets units without a perk for it; then it costs next to nothing.
class SkillLogic {
public:
  explicit SkillLogic(ComponentLookup& lookup) : lookup(lookup) {}

  struct Result {
    int Target;
    int Value;
    bool Interrupting;
  };
  // First the source's perks, then those of the target that they left. An error in one passes on to the caller.
  Result Raise(SkillEvents event, int source, int target, const Lib::ECS::RunContext& run, int value = 0) {
    Result answer{target, value, false};
    if (HasListener(event, source) || HasListener(event, target)) Evaluate(event, source, run, answer);
    return answer;
  }

  Event<const SkillContext&> OnEvaluated;  // Some perk had its say.
  // Which one, when, whose, and who else is concerned or -1.
  Event<const std::string&, SkillEvents, int, int> OnPerkActed;

private:
  bool HasListener(SkillEvents event, int entity) const {
    return lookup.IsUnit(entity) && lookup.Stats[entity]->Skills.HasListener(event);
  }
  void Evaluate(SkillEvents event, int source, const Lib::ECS::RunContext& run, Result& answer);
  void RunTriggers(int entity, SkillContext& context, bool source);

  ComponentLookup& lookup;
  int depth = 0;  // Events that perks have raised while they answered another.
};

}  // namespace App::Battle::Skills
