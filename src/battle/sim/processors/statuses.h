#pragma once

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Slow, Berserk, Haste, Fear and MindControl change their unit as they come and go. Once for each battle.
void LinkTimedStatusesWithTime(ComponentLookup& lookup);

// Ends the statuses of one kind at their time.
class DurationStatusEffectProcessor : public GameProcessor {
public:
  DurationStatusEffectProcessor(ComponentLookup& lookup, UnitStatuses status);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  const UnitStatuses status;
};

// Lets the stunned slide back and get up again. Who died is gone then.
class StunnedProcessor : public GameProcessor {
public:
  explicit StunnedProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Stunned}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

// Poison, frost or decay, which take a share of a unit's full health with every tick.
class StatusDamageProcessor : public GameProcessor {
public:
  // Only a status with more than minPower hurts.
  StatusDamageProcessor(ComponentLookup& lookup, Components::StatusComponentList& list, float healthPercent, float minPower);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  Components::StatusComponentList& list;
  const float healthPercent;
  const float minPower;
};

class IdlingProcessor : public GameProcessor {
public:
  explicit IdlingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Idling}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
