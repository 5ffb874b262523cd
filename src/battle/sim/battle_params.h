#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/sim/stats.h"
#include "data/custom_settings.h"

namespace App::Db {
class Data;
}

namespace App::Battle {

struct BattleTimeLimits {
  bool Enabled = false;
  int MatchDuration = 0;
  int BoostStartMs = 0;
  int BoostDurationMs = 0;
  float BoostCoef = 0;
  std::vector<float> CrownHealthRatios;
};

// The settings for one battle, taken from the game database and the rules for this kind of battle. Create a new object
// for each battle, because the meteor storm changes MeteorFrequency. Times are in milliseconds.
struct GlobalBattleParams {
  static std::shared_ptr<GlobalBattleParams> Create(const Db::Data& data, const Db::CustomSettings& settings,
                                                    bool halfHealthStun);

  float SlowFactor = 0;
  float HasteFactor = 0;
  float BerserkFactor = 0;
  int PoisonTickMs = 0;
  float PoisonHealthPercent = 0;
  float KnockbackDurationPerDistance = 0;
  float KnockbackBaseDuration = 0;
  int KnockbackImmunityPeriod = 0;
  float FeatherWeightCoef = 0;
  int BaseAISlowdown = 0;
  int AuraTickMs = 0;
  int PvpEnrageTimer = 0;
  float EnergyMax = 0;
  float EnergyRechargeSpeedMs = 0;
  float InitialEnergyAmount = 0;
  float MeteorPowerCoef = 0;
  float MeteorInitialRateCoef = 0;
  float MeteorMaxRateCoef = 0;
  float MeteorMaxRateTime = 0;
  int MeteorFrequency = 0;
  int LightningTier2Duration = 3000;
  int LightningTier3Duration = 30000;
  int SpeedUpBeginTime = 0;
  float SpeedUpCoef = 0;
  float SpeedUpMaxCoef = 0;
  float EnragedBonusDamageCoef = 0;
  float FrozenExtraDamageCoef = 0;
  int FrozenTickMs = 0;
  float FrozenHealthPercent = 0;
  int HurricaneTier2DazeDurationMs = 0;
  int HurricaneDurationMs = 0;
  float HurricaneSpeed = 0;
  bool HalfHealthStunEnabled = false;
  bool SpellDamageOnPlayers = false;
  float DecayPercent = 0;
  int DecayTickMs = 0;
  float FearMovementCoef = 0;
  bool PerfectTargetting = false;
  bool UseStunAnimationForDazed = false;
  BattleTimeLimits TimeLimits;
  bool RandomDecks = false;  // Only the cards in the hand can be played. The rest of the deck waits in a queue.
  bool BattleEggs = false;   // Summoners earn crowns. When the time is up, the side with more crowns wins.

  // Returns the damage factor for the given types of attacker and target. It is always 1 unless both are fighters,
  // rangers or tanks.
  float GetTypeAdvantage(UnitTypes attacker, UnitTypes target) const {
    return typeAdvantages[size_t(attacker)][size_t(target)];
  }

  std::shared_ptr<const Db::EnergyPreset> EnergyPreset;
  std::shared_ptr<const Db::SummonerDefense> SummonerDefense;
  std::shared_ptr<const Db::AntiSnowball> AntiSnowball;
  std::shared_ptr<const Db::BattleDamageCounter> DamageCounter;
  std::shared_ptr<const Db::BattleHunterCounter> HunterCounter;

private:
  static constexpr size_t TypeCount = 5;
  std::array<std::array<float, TypeCount>, TypeCount> typeAdvantages;
};

}  // namespace App::Battle
