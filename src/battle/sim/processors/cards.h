#pragma once

#include <deque>

#include "battle/sim/processors/game_processor.h"

namespace App::Battle::Processors {

// Plays cards when they are due, in the order they were used.
class CardProcessor : public GameProcessor {
public:
  explicit CardProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Character}) {}
  void AddTrigger(int triggerTime, int button, CombatSide side, float pos, bool isEffect);

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  struct ButtonPressed {
    int triggerTime;
    CombatSide side;
    float position;
    int button;
    bool isEffect;
  };
  std::deque<ButtonPressed> uses;
};

// Recharges the summoners' energy and their cards. In long battles, entities with the SpeedUp flag recharge faster. In
// some battles, a summoner's energy also recharges faster when opponents are close.
class ChargingProcessor : public GameProcessor {
public:
  explicit ChargingProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Charging}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;

private:
  // Returns a bonus for the recharge speed of the summoner's energy. The closer the nearest opponent is, the higher the
  // bonus. There is no bonus while the opponent is in its own half of the lane.
  float GetFrontlineBonus(int summoner) const;

  float lateBattleSpeed = 1;
};

class CooldownProcessor : public GameProcessor {
public:
  explicit CooldownProcessor(ComponentLookup& lookup) : GameProcessor(lookup, {lookup.Cooldown}) {}

protected:
  void Run(const RunContext& context, const EntitySet& selected) override;
};

}  // namespace App::Battle::Processors
