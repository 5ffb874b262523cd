#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "battle/sim/keyword_decoder.h"
#include "battle/sim/stats.h"

namespace App::Db {
struct CustomSettings;
struct EnemyDefinition;
struct UnitDefinition;
}  // namespace App::Db

namespace App::Battle {

struct BattleCard {
  std::string Id;
  int Level = 1;
  std::vector<std::string> Perks;  // Those that the player equipped.
};

// Turns cards and the units of scripted enemies into what a battle knows of them, with all that their perks can summon
// and cast. What the game database lacks is an error that names it.
class UnitStatsFactory {
public:
  UnitStatsFactory(const Db::Data& data, std::shared_ptr<const Db::CustomSettings> settings);

  std::shared_ptr<UnitStats> CreateUnit(const BattleCard& card) const;
  std::shared_ptr<UnitStats> CreateEnemyPvpUnit(const BattleCard& card, bool withPerks) const;
  std::shared_ptr<UnitStats> CreateEnemyUnit(const Db::EnemyDefinition& enemy, size_t slot) const;
  std::shared_ptr<UnitStats> CreateUnitFromDefinition(const Db::UnitDefinition& definition,
                                                      std::span<const std::string> extraPerks, int level) const;
  std::shared_ptr<UnitStats> CreateFromDifferentLevel(const UnitStats& stats, int newLevel) const;

  const Battle::KeywordDecoder KeywordDecoder;

private:
  const Db::Data& data;
  std::shared_ptr<const Db::CustomSettings> settings;
};

}  // namespace App::Battle
