#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle {

enum class TimePhases { Initial, Normal, Boosted, Final, Over };
ENUM_NAMES(TimePhases, Initial, Normal, Boosted, Final, Over)

}  // namespace App::Battle

namespace App::Battle::Processors {

// The clock of a timed battle: a stretch in which energy comes faster, and the end of regular time.
class TimePhaseProcessor : public GameProcessor {
public:
  explicit TimePhaseProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Character}) {}
  Event<TimePhases> OnTimePhaseChanged;  // Before the summoners feel it.

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void ChangePhase(TimePhases next);

  TimePhases phase = TimePhases::Initial;
};

}  // namespace App::Battle::Processors
