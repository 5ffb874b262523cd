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

CustomSettings CustomSettings::CreateEmpty() { return CustomSettings().Combine({}); }

CustomSettings CustomSettings::Combine(const CustomSettings& other) const {
  CustomSettings combined;
  auto take = [&]<class Section>(std::shared_ptr<const Section> CustomSettings::*section) {
    combined.*section = other.*section ? other.*section : this->*section;
    if (!(combined.*section)) combined.*section = std::make_shared<const Section>();
  };
  take(&CustomSettings::SummonerAttacks);
  take(&CustomSettings::TimePhases);
  take(&CustomSettings::LimitedUsage);
  take(&CustomSettings::BattleEggs);
  take(&CustomSettings::SummonerDefense);
  take(&CustomSettings::AntiSnowball);
  take(&CustomSettings::EnergyPreset);
  take(&CustomSettings::MeleeDamage);
  take(&CustomSettings::RangedDamage);
  take(&CustomSettings::ProjectileRange);
  take(&CustomSettings::Movement);
  take(&CustomSettings::CardCost);
  take(&CustomSettings::DamageCounter);
  take(&CustomSettings::HunterCounter);
  return combined;
}

}  // namespace App::Db
