#pragma once

#include <memory>
#include <span>
#include <string>
#include <vector>

#include "base/error.h"
#include "battle/sim/keyword_decoder.h"
#include "battle/sim/stats.h"
#include "data/custom_settings.h"
#include "data/mission_records.h"
#include "data/unit_records.h"
#include "data/user_info.h"

namespace App::Battle {

// Thrown if a battle can't be created, for example because of an error in the game database.
class BattleConfigException : public Error {
public:
  using Error::Error;
};

// Creates the stats of units from cards and from the teams of scripted enemies, including everything that their perks
// can summon and cast. If a unit or perk is missing from the game database, throws an error that names it. Spells that
// perks cast are skipped if they are missing.
class UnitStatsFactory {
public:
  UnitStatsFactory(const Db::Data& data, const Db::CustomSettings& settings);

  // Creates the stats for a card. If `withEquippedPerks` is false, ignores the perks that the player has equipped, as
  // is usual for AI opponents.
  std::shared_ptr<UnitStats> CreateUnit(const Usr::Data::PublicUnit& card, bool withEquippedPerks = true) const;
  std::shared_ptr<UnitStats> CreateEnemyUnit(const Db::EnemyDefinition::EnemyUnit& unit, float powerCoef) const;
  std::shared_ptr<UnitStats> CreateUnitFromDefinition(const Db::UnitDefinition& definition,
                                                      std::span<const std::string> extraPerks, int level) const;
  std::shared_ptr<UnitStats> CreateFromDifferentLevel(const UnitStats& stats, int newLevel) const;

  const Battle::KeywordDecoder KeywordDecoder;
  // True if the battle has random decks. In that case, RandomDecks.FastCooldown replaces the cooldowns of all cards,
  // unless it is 0.
  bool HasRandomDecks;

private:
  // The units whose stats are currently being created. Each unit is summoned by the one before it.
  using SummonChain = std::vector<const Db::UnitDefinition*>;
  std::shared_ptr<UnitStats> Create(const Db::UnitDefinition& definition, std::span<const std::string> extraPerks,
                                    int level, SummonChain& summoners) const;
  std::vector<std::string> TrimPerks(std::vector<std::string> perks) const;
  void AddSummons(UnitStats& stats, float levelRatio, SummonChain& summoners) const;
  void AddCastableEffects(UnitStats& stats, float levelRatio) const;
  std::shared_ptr<EffectStats> CreateSkill(int level, std::string skillId, std::string_view rarity) const;
  std::shared_ptr<EffectStats> CreateUnitCastEffect(const std::string& skillId, int attack) const;
  float CalculateAIHint(const Db::UnitDefinition& definition) const;
  float CalculateProgressionRatio(int level, std::string_view rarity) const;

  const Db::Data& data;
  const Db::CustomSettings settings;
};

}  // namespace App::Battle
