#pragma once

#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "data/mission_records.h"
#include "data/unit_records.h"

namespace App::Usr {
class User;
namespace Data {
class CardInfo;
struct PublicUnit;
}  // namespace Data
}  // namespace App::Usr

namespace App::Db {

class Data;
struct ChestHint;
struct CustomSettings;
struct LeagueDefinition;
struct Requirement;
struct SlotChestDefinition;
struct StoreItem;

// The balance formulas of the game: whatever follows from a definition, a level and a rarity. Levels count from 1;
// one that a card can't have is an error. Extra perks are those beside the ones that the card's stars unlock; a perk
// that is in both counts twice.
class DBUtils {
public:
  static constexpr int MISSIONS_PER_TILE = 10;

  explicit DBUtils(const Data& data) : data(data) {}

  // The key of the world document's signature. The game server knows it too.
  static std::string GetId();

  // Cards.
  int ScaleAttack(const UnitDefinition& unit, int level, std::span<const std::string> perks = {}) const;
  int ScaleHealth(const UnitDefinition& unit, int level, std::span<const std::string> perks = {}) const;
  int ScaleCost(const UnitDefinition& unit, int level, std::span<const std::string> perks = {}) const;
  std::vector<std::string> GetUnlockedPerkIds(const UnitDefinition& unit, int level) const;
  int ScaleCharacterAttack(int level) const;  // Of a summoner.

  // Spells.
  int ScaleSkillAttack(const UnitDefinition& unit, int level) const;
  int ScaleSkillAttack(int level, float powerCoef, std::string_view rarity) const;
  float ScaleSpellAoE(const SpellDefinition& spell, int level) const;
  float ScaleSpellCooldown(const SpellDefinition& spell, int level) const;
  float ScaleSpellTime(const SpellDefinition& spell, int level) const;
  float GetSpellAreaOfEffect(const UnitDefinition& unit, int level) const;
  float GetSpellCooldown(const UnitDefinition& unit, int level) const;
  float GetSpellDuration(const UnitDefinition& unit, int level) const;

  // Levels.
  int GetLevelUpPrice(int level, std::string_view rarity) const;
  int GetLevelUpXpGain(int level, std::string_view rarity) const;
  int GetLevelUpCount(int level, std::string_view rarity) const;
  int GetStarsFromLevel(int level, std::string_view rarity) const;
  int GetLevelFromStars(int star, std::string_view rarity) const;  // The lowest with so many stars; 0 for none.
  float GetRatioFromLevel(std::string_view rarity, int level) const;
  int GetLevelFromRatio(std::string_view rarity, float ratio) const;

  // Prices.
  Cost GetStoreItemCost(const StoreItem& item) const;
  Cost GetChestCost(const SlotChestDefinition& chest) const;  // In the shop.
  Cost GetDirectCumulativeCost(const Usr::User& user, std::string_view type) const;
  Cost GetLinearCumulativeCost(const Usr::User& user, std::string_view type, int baseValue) const;
  int GetPvpRefreshCost() const;

  // Enemies.
  float GetAiEnergyFlow(int league) const;
  int GetInitialAIEnergy(int league) const;

  // How strong a team is. Empty slots count nothing.
  int CalculateTeamPower(std::span<const Usr::Data::PublicUnit> team) const;
  int CalculateTeamPower(std::span<const Usr::Data::CardInfo* const> team) const;
  int CalculateTeamPower(std::span<const EnemyDefinition::EnemyUnit> team) const;
  int CalculateUnitPower(std::string_view unitId, int level) const;
  int CalculateSpellPower(const UnitDefinition& unit, int level) const;

  // The way through the map.
  const LeagueDefinition& GetLeague(std::string_view arena, int leagueIndex) const;  // From 0.
  int GetMissionNumber(std::string_view missionId) const;  // Over the whole map; -1 for none that is known.
  bool IsMissionAfter(std::string_view missionId1, std::string_view missionId2) const;
  std::vector<const Mission*> GetSortedMissions(int league = -1) const;  // As they lie on the map; -1 is all leagues.
  std::vector<const UnitDefinition*> GetAllAvailableUnits(std::string_view reachedPveMission, int reachedPvpLeague,
                                                          std::span<const std::string> ignoreIds = {}) const;
  std::vector<const UnitDefinition*> GetAllAvailableUnitsWithKeyword(std::string_view keyword,
                                                                     std::string_view reachedPveMission,
                                                                     int reachedPvpLeague,
                                                                     std::span<const std::string> ignoreIds = {}) const;
  bool FulFillRequirements(const Requirement& requirement, const Usr::User& user) const;

  // Chests.
  std::map<std::string, ChestHint> GetChestHints(std::string_view chestId) const;
  std::string GetScaledChestId(std::string_view chestType, const Usr::User& user) const;  // Empty for none.

  std::string GetUnitSpeedText(std::string_view type, float value) const;

  // The rules of one battle: the default set with that of its event, its arena or its mode and then that of its
  // mission laid over it. `mode` is "Hotseat", "Sync" or "Pve". With `user`, the event knows whom it lets hunt.
  CustomSettings SelectBattleSettings(std::string_view eventId, std::string_view arena, std::string_view mode,
                                      std::string_view missionId, const Usr::User* user = nullptr) const;

private:
  const UnitStatsProgression::Progression& Levels(std::string_view rarity) const;
  const SpellDefinition& SpellOf(const UnitDefinition& unit) const;
  bool IsAvailable(const UnitDefinition& unit, std::string_view reachedPveMission, int reachedPvpLeague,
                   std::span<const std::string> ignoreIds) const;

  const Data& data;
};

}  // namespace App::Db
