/*
 * Turns queued card uses into entities and advances recharge and cooldown timers. AddTrigger fills
 * a queue that CardProcessor::Run empties from the front, reporting each outcome to the owner's
 * battle model. The other two processors scale the frame time, by a speed shared across the battle
 * or by the entity's own factor.
 */
#include "battle/sim/processors/cards.h"

#include <algorithm>
#include <cmath>

#include "battle/sim/arithmetic.h"
#include "battle/sim/battle_logic.h"
#include "battle/sim/entity_factory.h"
#include "battle/sim/processors/target_memory.h"
#include "data/battle_rules.h"

namespace App::Battle::Processors {

void CardProcessor::AddTrigger(int triggerTime, int button, CombatSide side, float pos, bool isEffect) {
  uses.push_back({triggerTime, side, pos, button, isEffect});
}

void CardProcessor::Run(const RunContext& context, const EntitySet&) {
  // Only the front is tested, so a use that is already due still waits behind an earlier one that
  // isn't.
  while (!uses.empty() && uses.front().triggerTime <= context.TotalTime) {
    ButtonPressed use = uses.front();
    uses.pop_front();
    int owner = Lookup.GetPlayer(use.side);
    // Without room for another entity, the use is dropped and not retried.
    if (!Lookup.Manager.CanCreateEntity()) {
      Lookup.Logic->GetBattleModel(owner)->RejectUse(use.button);
      continue;
    }
    if (use.isEffect) {
      std::shared_ptr<EffectStats> effect = Lookup.EffectStats[use.button];
      Lookup.Factory->CreateEffect(use.side, use.position, effect);
      Lookup.Logic->Events.SkillUsed(owner, effect->Id, use.position);
    } else {
      Lookup.Factory->CreateUnit(owner, Lookup.Stats[use.button]);
    }
    Lookup.Logic->GetBattleModel(owner)->UseUp(use.button);
  }
}

void ChargingProcessor::Run(const RunContext& context, const EntitySet& selected) {
  const GlobalBattleParams& params = *Lookup.GlobalParams;
  if (context.TotalTime > params.SpeedUpBeginTime && lateBattleSpeed < params.SpeedUpMaxCoef) {
    lateBattleSpeed += params.SpeedUpCoef * float(context.FrameTime);
  }
  for (int entity : selected) {
    float acceleratedSpeed = lateBattleSpeed;
    if (params.AntiSnowball->FrontlineEnergyBoost && Lookup.IsCharacter(entity))
      acceleratedSpeed += GetFrontlineBonus(entity);
    // A bonus of 0 leaves the speeds equal, so an entity without SpeedUp charges at 1. With a
    // shared speed of 1.5 and a bonus of 0.2, it charges at 1.7.
    bool hasFrontlineBonus = acceleratedSpeed != lateBattleSpeed;
    bool isAccelerated = hasFrontlineBonus || Lookup.Charging[entity].SpeedUp;
    Lookup.Charging.IncChargeByTime(entity, context.FrameTime, isAccelerated ? acceleratedSpeed : 1);
  }
}

float ChargingProcessor::GetFrontlineBonus(int summoner) const {
  float position = Lookup.Position[summoner];
  float opponentPosition =
      Lookup.TargetMemory->NearestTargetPosFor(Lookup.Team[summoner], position, /*targetable*/ true);
  // The middle of the lane is at position 0, so the absolute value of `position` is half the length of the lane.
  float relativeDistance = std::min(1.0F, std::abs((position - opponentPosition) / position));
  // For a summoner at -10, an opponent at -5 gives a distance of 0.5 and half the bonus; one at 0
  // or beyond gives none.
  return (1.0F - relativeDistance) * Lookup.GlobalParams->AntiSnowball->FrontlineEnergyBonus;
}

void CooldownProcessor::Run(const RunContext& context, const EntitySet& selected) {
  for (int entity : selected) {
    Lookup.Cooldown.CountDown(entity, Scale(Lookup.Time[entity].Attack, context.FrameTime));
  }
}

}  // namespace App::Battle::Processors
