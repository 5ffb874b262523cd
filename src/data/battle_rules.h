#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"

// The sections of a set of battle rules (CustomSettings).
namespace App::Db {

class Data;

struct GenericPrototype {
  bool Enabled = false;
  FIELDS(Enabled)
};

struct GenericCoefSetting {
  float Coef = 1;
  FIELDS(Coef)
};

// Lets summoners attack automatically.
struct SummonerAttacks {
  bool Enabled = false;
  float Power = 0;
  float Range = 0;
  std::string ProjectileId;
  float AttackSpeed = 0;
  float AttackTiming = 0;
  float AttackTimingEnd = 0;
  float ProjectileSpeed = 0;
  float SplashRange = 0;
  FIELDS(Enabled, Power, Range, ProjectileId, AttackSpeed, AttackTiming, AttackTimingEnd, ProjectileSpeed, SplashRange)
};

struct TimePhases {
  bool Enabled = false;
  float MatchDuration = 0;
  float BoostStart = 0;
  float BoostDuration = 0;
  float BoostCoef = 0;  // The factor by which energy recharges faster during the boost.
  std::vector<float> Crowns;
  FIELDS(Enabled, MatchDuration, BoostStart, BoostDuration, BoostCoef, Crowns)
};

struct SummonerDefense {
  float HealthMultiplier = 1;
  float DamageMultiplier = 1;
  float HardCapPerHit = 0;  // The maximum damage per hit, as a fraction of the summoner's full health. 0 for no cap.
  // Reduces the damage of hits above this fraction of the summoner's full health: the excess damage is raised to the
  // power of SoftCapRatio. 0 for no cap.
  float SoftCapPerHit = 0;
  float SoftCapRatio = 0;
  bool ShieldEnabled = false;
  float ShieldDuration = 0;
  bool KnockbackEnabled = false;
  float KnockbackStep = 0;
  float KnockbackRange = 0;
  float KnockbackDistance = 0;
  bool Immunity = false;
  FIELDS(HealthMultiplier, DamageMultiplier, HardCapPerHit, SoftCapPerHit, SoftCapRatio, ShieldEnabled, ShieldDuration,
         KnockbackEnabled, KnockbackStep, KnockbackRange, KnockbackDistance, Immunity)
};

// Gives additional energy to the side that is behind.
struct AntiSnowball {
  bool SMEnergyBoost = false;
  float SMEnergyMultiplier = 0;
  bool FrontlineEnergyBoost = false;
  float FrontlineEnergyBonus = 0;
  FIELDS(SMEnergyBoost, SMEnergyMultiplier, FrontlineEnergyBoost, FrontlineEnergyBonus)
};

struct EnergyPreset {
  struct EnergyStep {
    int ElapsedTime = 0;  // Seconds since the start of the battle.
    int MaxEnergy = 0;    // The maximum energy from then on.
    FIELDS(ElapsedTime, MaxEnergy)
  };
  struct NonLinearEnergy {
    int Rating = 0;
    float BelowEnergyPercent = 0;
    float EnergyRechargeSpeedMs = 0;
    FIELDS(Rating, BelowEnergyPercent, EnergyRechargeSpeedMs)
  };

  float EnergyKillRefundBonus = 0;
  float EnergyKillChargeBonus = 0;
  bool EnergyStepsEnabled = false;
  int EnergyStepsInitialMaxEnergy = 0;
  std::vector<EnergyStep> EnergySteps;
  bool NonLinearEnabled = false;
  std::vector<NonLinearEnergy> NonLinearEnergies;
  float CooldownOverdriveCoef = 0;
  bool LimitedAmountsEnabled = false;
  FIELDS(EnergyKillRefundBonus, EnergyKillChargeBonus, EnergyStepsEnabled, EnergyStepsInitialMaxEnergy, EnergySteps,
         NonLinearEnabled, NonLinearEnergies, CooldownOverdriveCoef, LimitedAmountsEnabled)
};

// Counts damage in events that award points for it.
struct BattleDamageCounter {
  bool Enabled = false;
  bool CountUnits = false;
  bool CountPlayer = false;
  std::vector<int> DamageTiers;
  FIELDS(Enabled, CountUnits, CountPlayer, DamageTiers)
};

// Counts kills in events that only award points for kills by certain cards.
struct BattleHunterCounter {
  bool Enabled = false;
  std::vector<int> RarityPoints;  // Points per kill, indexed by the victim's rarity ("Common" to "Ultimate").
  // The cards whose kills count. Not in FIELDS: set by DBUtils::SelectBattleSettings.
  std::vector<std::string> Hunters;
  FIELDS(Enabled, RarityPoints)

  int GetScore(const Data& data, std::string_view attackerId, std::string_view targetId) const;
};

}  // namespace App::Db
