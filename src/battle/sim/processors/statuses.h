#pragma once

#include <limits>

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Makes certain statuses change a unit's speed, and makes mind control change its side. Call this once for each battle.
void LinkTimedStatusesWithTime(ComponentLookup& lookup);

// Ends one type of status when its time is up, unless it is also caused by an aura.
class DurationStatusEffectProcessor : public GameProcessor {
public:
  DurationStatusEffectProcessor(ComponentLookup& lookup, UnitStatuses status);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  const UnitStatuses status;
};

// Applies damage from poison, frost or decay: each tick costs a unit a fixed fraction of its full health. Summoners are
// immune.
class StatusDamageProcessor : public GameProcessor {
public:
  // A status does no damage if its power is `harmlessPower` or less.
  StatusDamageProcessor(ComponentLookup& lookup, UnitStatuses status, float healthPercent,
                        float harmlessPower = std::numeric_limits<float>::lowest());

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  const Components::StatusComponentList& statuses;
  const float healthPercent;
  const float harmlessPower;
};

// Makes stunned units slide back for up to a second while they slow down, and ends the stun when its time is up. Dead
// units slide back, too, and are then deleted.
class StunnedProcessor : public GameProcessor {
public:
  explicit StunnedProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Stunned}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  void SlideBack(int entity, int elapsed);
  void EndStun(int entity);
};

// Counts down the time until units may attack again.
class IdlingProcessor : public GameProcessor {
public:
  explicit IdlingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Idling}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
