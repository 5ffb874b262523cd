#pragma once

#include "battle/sim/component_lookup.h"
#include "battle/sim/ecs/scheduler.h"
#include "battle/sim/stats.h"

namespace App::Battle::Skills {

// The state of a skill event while it is handled by the perks of its source and target. Perks can read and change it.
struct SkillContext {
  SkillEvents SkillEvent = SkillEvents::None;
  int Source = -1;
  int Target = -1;
  int Value = 0;
  int Value2 = 0;             // Passes a number from one action of a perk to the next, without changing Value.
  float FloatValue = 0;       // Unused.
  int Owner = -1;             // The unit whose perk is running: the event's source or its target.
  int SpaceId = 0;            // The unit's slot for that perk's state.
  bool Interrupting = false;  // Set by perks to cancel the action that raised the event, such as an attack.
  int EffectTarget = -1;      // The entity that the following actions affect, if there is only one.
  // If there are several, the entities that the following actions affect, in order.
  Lib::ECS::EntityList EffectTargets;
  const Lib::ECS::RunContext* RunContext = nullptr;
  ComponentLookup* Lookup = nullptr;
};

// Passes skill events to the perks that handle them. Raise is called very often, mostly for events that no perk
// handles, so it checks for listeners first.
class SkillLogic {
public:
  explicit SkillLogic(ComponentLookup& lookup) : lookup(lookup) {}

  struct Result {
    int Target;
    int Value;
    bool Interrupting;
  };
  // Runs the perks of the source and then those of the target. The source's perks can choose another target. Exceptions
  // thrown by perks aren't caught.
  Result Raise(SkillEvents event, int source, int target, const Lib::ECS::RunContext& runContext, int value = 0) {
    Result result{target, value, false};
    if (HasListener(event, source) || HasListener(event, target)) Evaluate(event, source, runContext, result);
    return result;
  }

  Event<const SkillContext&> OnEvaluated;  // Raised after perks have handled an event.
  // The perk, the event, the perk's unit, and the other entity involved (-1 if there is none).
  Event<const std::string&, SkillEvents, int, int> OnPerkActed;

private:
  bool HasListener(SkillEvents event, int entity) const {
    return lookup.IsUnit(entity) && lookup.Stats[entity]->Skills.HasListener(event);
  }
  void Evaluate(SkillEvents event, int source, const Lib::ECS::RunContext& runContext, Result& result);
  void RunTriggers(int entity, SkillContext& context, bool isSource);

  ComponentLookup& lookup;
  int depth = 0;  // The number of nested events. Perks can raise events while handling another one.
};

}  // namespace App::Battle::Skills
