#pragma once

#include <limits>

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Makes time pass faster or slower for whom a status says so, and mind control change the side.
void LinkTimedStatusesWithTime(ComponentLookup& lookup);

// Ends one kind of status when its time has come. What an aura holds stays.
class DurationStatusEffectProcessor : public GameProcessor {
public:
  DurationStatusEffectProcessor(ComponentLookup& lookup, UnitStatuses status);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  const UnitStatuses status;
};

// Poison, frost or decay: each tick takes a share of a unit's full health. Summoners don't feel it.
class StatusDamageProcessor : public GameProcessor {
public:
  // A status no stronger than `harmlessPower` hurts nobody.
  StatusDamageProcessor(ComponentLookup& lookup, UnitStatuses status, float healthPercent,
                        float harmlessPower = std::numeric_limits<float>::lowest());

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  const Components::StatusComponentList& statuses;
  const float healthPercent;
  const float harmlessPower;
};

// The stunned slide back, ever slower, and get up again; the dead among them are gone then.
class StunnedProcessor : public GameProcessor {
public:
  explicit StunnedProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Stunned}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void Slide(int entity, int stunnedFor);
  void End(int entity);
};

// Counts down the wait between two attacks.
class IdlingProcessor : public GameProcessor {
public:
  explicit IdlingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Idling}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
