#include "data/custom_settings.h"

#include <algorithm>

#include "data/battle_rules.h"
#include "data/data.h"

namespace App::Db {

int BattleHunterCounter::GetScore(const Data& data, std::string_view attackerId, std::string_view targetId) const {
  const UnitDefinition* target = data.Units.Find(targetId);
  if (!target || std::ranges::find(Hunters, attackerId) == Hunters.end()) return 0;
  size_t rarity = RarityIndex(target->Rarity);
  return rarity < RarityPoints.size() ? RarityPoints[rarity] : 0;
}

// Combine creates all sections that are missing from both sets.
CustomSettings CustomSettings::CreateEmpty() { return CustomSettings().Combine({}); }

CustomSettings CustomSettings::Combine(const CustomSettings& other) const {
  CustomSettings combined;
  // Takes the section from `other` or, if it lacks the section, from this set. If both lack it, creates a default one.
  auto combineSection = [&]<class Section>(std::shared_ptr<const Section> CustomSettings::*section) {
    combined.*section = other.*section ? other.*section : this->*section;
    if (!(combined.*section)) combined.*section = std::make_shared<const Section>();
  };
  combineSection(&CustomSettings::SummonerAttacks);
  combineSection(&CustomSettings::TimePhases);
  combineSection(&CustomSettings::LimitedUsage);
  combineSection(&CustomSettings::BattleEggs);
  combineSection(&CustomSettings::SummonerDefense);
  combineSection(&CustomSettings::AntiSnowball);
  combineSection(&CustomSettings::EnergyPreset);
  combineSection(&CustomSettings::MeleeDamage);
  combineSection(&CustomSettings::RangedDamage);
  combineSection(&CustomSettings::ProjectileRange);
  combineSection(&CustomSettings::Movement);
  combineSection(&CustomSettings::CardCost);
  combineSection(&CustomSettings::DamageCounter);
  combineSection(&CustomSettings::HunterCounter);
  return combined;
}

}  // namespace App::Db
