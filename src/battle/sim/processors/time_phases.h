#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle {

enum class TimePhases { Initial, Normal, Boosted, Final, Over };
ENUM_NAMES(TimePhases, Initial, Normal, Boosted, Final, Over)

}  // namespace App::Battle

namespace App::Battle::Processors {

// Controls the phases of a battle with a time limit. Energy recharges faster in the Boosted phase.
class TimePhaseProcessor : public GameProcessor {
public:
  explicit TimePhaseProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Character}) {}
  Event<TimePhases> OnTimePhaseChanged;  // Raised before the recharge speed changes.

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void ChangePhase(TimePhases next);

  TimePhases phase = TimePhases::Initial;
};

}  // namespace App::Battle::Processors
