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

// The game's balance formulas. They compute values such as attack, health and prices from a definition, a level and a
// rarity.
// - Levels are 1-based. Most functions that look up a value by level throw an Error for a level that the card can't
//   have.
// - The `perks` parameter contains extra perks, in addition to those unlocked by the card's stars. For attack and
//   health, a perk that appears in both lists counts twice.
class DBUtils {
public:
  static constexpr int MISSIONS_PER_TILE = 10;

  explicit DBUtils(const Data& data) : data(data) {}

  // Returns the default signing key of the world document. Can be overridden by the DatabaseKey setting.
  static std::string GetId();

  // Cards.
  int ScaleAttack(const UnitDefinition& unit, int level, std::span<const std::string> perks = {}) const;
  int ScaleHealth(const UnitDefinition& unit, int level, std::span<const std::string> perks = {}) const;
  int ScaleCost(const UnitDefinition& unit, int level, std::span<const std::string> perks = {}) const;
  std::vector<std::string> GetUnlockedPerkIds(const UnitDefinition& unit, int level) const;
  int ScaleCharacterAttack(int level) const;  // A summoner's attack.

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
  // Returns the lowest level with this number of stars, or 0 if there is none.
  int GetLevelFromStars(int star, std::string_view rarity) const;
  float GetRatioFromLevel(std::string_view rarity, int level) const;
  int GetLevelFromRatio(std::string_view rarity, float ratio) const;

  // Prices.
  Cost GetStoreItemCost(const StoreItem& item) const;
  Cost GetChestCost(const SlotChestDefinition& chest) const;  // The chest's price in the shop, in gems.
  Cost GetDirectCumulativeCost(const Usr::User& user, std::string_view type) const;
  Cost GetLinearCumulativeCost(const Usr::User& user, std::string_view type, int baseValue) const;
  int GetPvpRefreshCost() const;

  // Enemies.
  float GetAiEnergyFlow(int league) const;
  int GetInitialAIEnergy(int league) const;

  // A team's power is the total power of its cards. Empty slots count as 0.
  int CalculateTeamPower(std::span<const Usr::Data::PublicUnit> team) const;
  int CalculateTeamPower(std::span<const Usr::Data::CardInfo* const> team) const;
  int CalculateTeamPower(std::span<const EnemyDefinition::EnemyUnit> team) const;
  int CalculateUnitPower(std::string_view unitId, int level) const;
  int CalculateSpellPower(const UnitDefinition& unit, int level) const;

  // Leagues and missions.
  const LeagueDefinition& GetLeague(std::string_view arena, int leagueIndex) const;  // The index is 0-based.
  // Returns the mission's number, counted across the whole map. 0 if it isn't on the map, -1 if it doesn't exist.
  int GetMissionNumber(std::string_view missionId) const;
  bool IsMissionAfter(std::string_view missionId1, std::string_view missionId2) const;
  std::vector<const Mission*> GetSortedMissions(int league = -1) const;  // In map order. -1 for all leagues.
  std::vector<const UnitDefinition*> GetAllAvailableUnits(std::string_view reachedPveMission, int reachedPvpLeague,
                                                          std::span<const std::string> ignoreIds = {}) const;
  std::vector<const UnitDefinition*> GetAllAvailableUnitsWithKeyword(std::string_view keyword,
                                                                     std::string_view reachedPveMission,
                                                                     int reachedPvpLeague,
                                                                     std::span<const std::string> ignoreIds = {}) const;
  bool FulFillRequirements(const Requirement& requirement, const Usr::User& user) const;

  // Chests.
  std::map<std::string, ChestHint> GetChestHints(std::string_view chestId) const;
  // Returns the chest of this type for the highest arena league that the player has reached. Empty for unknown types.
  std::string GetScaledChestId(std::string_view chestType, const Usr::User& user) const;

  std::string GetUnitSpeedText(std::string_view type, float value) const;

  // Returns the rules for a battle: the "default" set, overridden first by one of the following sets and then by the
  // mission's own set. Each set overrides whole sections.
  // - in a live event: the event's set
  // - otherwise, on the map: the set for the map's arena (Globals::MapArena)
  // - otherwise: "Hotseat" or "Sync" in these modes, and "Pve" in all others
  //
  // Pass `user` to also set the cards whose kills count in a hunter event.
  CustomSettings SelectBattleSettings(std::string_view eventId, std::string_view arena, std::string_view mode,
                                      std::string_view missionId, const Usr::User* user = nullptr) const;

private:
  const UnitStatsProgression::Progression& StatsByLevel(std::string_view rarity) const;
  const SpellDefinition& SpellOf(const UnitDefinition& unit) const;
  bool IsAvailable(const UnitDefinition& unit, std::string_view reachedPveMission, int reachedPvpLeague,
                   std::span<const std::string> ignoreIds) const;

  const Data& data;
};

}  // namespace App::Db
