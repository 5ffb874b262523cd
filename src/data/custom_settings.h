#pragma once

#include <memory>
#include <string_view>

#include "base/fields.h"

namespace App::Db {

// The sections, in data/battle_rules.h: a new number there compiles only who reads it.
struct AntiSnowball;
struct BattleDamageCounter;
struct BattleHunterCounter;
struct EnergyPreset;
struct GenericCoefSetting;
struct GenericPrototype;
struct SummonerAttacks;
struct SummonerDefense;
struct TimePhases;

// A named set of battle rules. A battle goes by the set "default" with others laid over it, section by section.
// Every section of the default set and of what is combined with it is there; the other sets have only their own.
struct CustomSettings {
  static constexpr std::string_view Default = "default";

  std::shared_ptr<const Db::SummonerAttacks> SummonerAttacks;
  std::shared_ptr<const Db::TimePhases> TimePhases;
  std::shared_ptr<const GenericPrototype> LimitedUsage;  // Cards can be played only so often.
  std::shared_ptr<const GenericPrototype> BattleEggs;
  std::shared_ptr<const Db::SummonerDefense> SummonerDefense;
  std::shared_ptr<const Db::AntiSnowball> AntiSnowball;
  std::shared_ptr<const Db::EnergyPreset> EnergyPreset;
  std::shared_ptr<const GenericCoefSetting> MeleeDamage;
  std::shared_ptr<const GenericCoefSetting> RangedDamage;
  std::shared_ptr<const GenericCoefSetting> ProjectileRange;
  std::shared_ptr<const GenericCoefSetting> Movement;
  std::shared_ptr<const GenericCoefSetting> CardCost;
  std::shared_ptr<const BattleDamageCounter> DamageCounter;
  std::shared_ptr<const BattleHunterCounter> HunterCounter;
  FIELDS(SummonerAttacks, TimePhases, LimitedUsage, BattleEggs, SummonerDefense, AntiSnowball, EnergyPreset,
         MeleeDamage, RangedDamage, ProjectileRange, Movement, CardCost, DamageCounter, HunterCounter)

  static CustomSettings CreateEmpty();                        // Every section as it starts.
  CustomSettings Combine(const CustomSettings& other) const;  // Sections that `other` has are the other's.
};

}  // namespace App::Db
