#pragma once

#include <memory>
#include <string_view>

#include "base/fields.h"

namespace App::Db {

// Forward declarations of the sections in data/battle_rules.h, so that a change to a section only recompiles the files
// that use it.
struct AntiSnowball;
struct BattleDamageCounter;
struct BattleHunterCounter;
struct EnergyPreset;
struct GenericCoefSetting;
struct GenericPrototype;
struct SummonerAttacks;
struct SummonerDefense;
struct TimePhases;

// A named set of battle rules, divided into sections. Each battle uses the "default" set, and other sets can override
// whole sections of it. Sections that a set doesn't define are null. The "default" set and the results of Combine
// define all sections.
struct CustomSettings {
  static constexpr std::string_view Default = "default";

  std::shared_ptr<const Db::SummonerAttacks> SummonerAttacks;
  std::shared_ptr<const Db::TimePhases> TimePhases;
  // Limits how often each card can be played in a battle, if EnergyPreset::LimitedAmountsEnabled is also true.
  std::shared_ptr<const GenericPrototype> LimitedUsage;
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

  static CustomSettings CreateEmpty();  // Returns all sections with their default values.
  // Returns a copy in which the sections that `other` defines replace the existing ones.
  CustomSettings Combine(const CustomSettings& other) const;
};

}  // namespace App::Db
