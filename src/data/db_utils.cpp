/*
 * Turns the game database into the numbers and choices that the game works with: card stats,
 * prices, power ratings, available units, chest hints and battle rules. Most card values start in
 * a table per rarity, read through StatsByLevel and ValueAtLevel, and are then multiplied by the
 * card's own coefficient and its perk factor. CalculateUnitPower builds on these scaled values,
 * and the team totals build on it. The only state is a reference to the database, which has to
 * outlive this object; player progress is passed in with each call.
 */
#include "data/db_utils.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "base/numbers.h"
#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/shop_records.h"
#include "data/user.h"

namespace App::Db {

namespace {

// The table's length decides which levels exist: level 1 reads index 0, and the last valid level
// equals the size. The check for `level >= 1` has to come first, because a negative level would
// become a huge number when converted to size_t.
int ValueAtLevel(const std::vector<int>& values, int level, std::string_view rarity, std::string_view valueName) {
  if (level >= 1 && size_t(level) <= values.size()) return values[size_t(level) - 1];
  throw Error(std::string(rarity) + " cards have no " + std::string(valueName) + " at level " + std::to_string(level) +
              ": expected 1 to " + std::to_string(values.size()));
}

// Returns the factor by which a perk increases a value. Each copy of the perk adds 20%.
float PerkFactor(int perkCount) { return float(perkCount) * 0.2f + 1.0f; }

// Counts every occurrence in both lists, so duplicates within one list add up too.
int CountPerk(std::string_view perk, const std::vector<std::string>& unlockedPerks,
              std::span<const std::string> extraPerks) {
  return int(std::ranges::count(unlockedPerks, perk) + std::ranges::count(extraPerks, perk));
}

// With the default rounding mode, ties go to the even digit: 0.25 becomes 2.5, then 2, then 0.2.
double RoundToTenth(double number) { return std::nearbyint(number * 10) / 10; }

// Returns the first effect of this type, or null if the user has none. The pointer refers to an
// element of the user's own list, so don't keep it across changes to that list.
const Usr::Data::TimedUserEffect* FindEffect(const Usr::User& user, std::string_view type) {
  const auto& effects = user.Profile.TimedEffects;
  auto found = std::ranges::find(effects, type, &Usr::Data::TimedUserEffect::EffectType);
  return found == effects.end() ? nullptr : &*found;
}

// Clamps the index instead of failing: a negative index gives the first entry, and an index past
// the end gives the last. With 3 entries, index 7 reads index 2. Only an empty list is an error,
// since it has no entry to fall back on.
template <class Entry>
const Entry& AtOrLast(const std::vector<Entry>& list, int index, std::string_view name) {
  if (list.empty()) throw Error("\"" + std::string(name) + "\" has an empty list in the game database");
  return list[std::min(size_t(std::max(index, 0)), list.size() - 1)];
}

}  // namespace

// Returns the default signing key of the world document.
std::string DBUtils::GetId() { return "q7RmX2vKc9TzLw4BnYe8HsJp3DfGa6Ut"; }

const UnitStatsProgression::Progression& DBUtils::StatsByLevel(std::string_view rarity) const {
  return data.UnitStats.Progressions[rarity];
}

// Cards.

std::vector<std::string> DBUtils::GetUnlockedPerkIds(const UnitDefinition& unit, int level) const {
  // This lookup throws for a level outside the rarity's star table. All callers inherit that
  // check, even ScaleCost, whose result otherwise depends on the level only through the perks.
  int stars = GetStarsFromLevel(level, unit.Rarity);
  std::vector<std::string> unlocked;
  for (const UnitPerk& perk : unit.Perks) {
    if (perk.Star <= stars) unlocked.push_back(perk.Perk);
  }
  return unlocked;
}

int DBUtils::ScaleAttack(const UnitDefinition& unit, int level, std::span<const std::string> perks) const {
  auto damage = float(ValueAtLevel(StatsByLevel(unit.Rarity).Damage, level, unit.Rarity, "damage"));
  // "Brutalo" is the perk that increases the attack.
  int attackPerks = CountPerk("Brutalo", GetUnlockedPerkIds(unit, level), perks);
  // For example, a coefficient of 1.5, a table damage of 10 and one attack perk give 1.5 * 10 *
  // 1.2 = 18.
  float attack = unit.AttackCoef * damage * PerkFactor(attackPerks);
  bool isHarmless = attack < 0.01f;  // Some units, such as walls, never attack.
  // An attack of 0.3 would round to 0, so the minimum of 1 keeps weak attackers distinct from
  // units that never attack.
  return isHarmless ? 0 : std::max(1, RoundHalfToEven(attack));
}

int DBUtils::ScaleHealth(const UnitDefinition& unit, int level, std::span<const std::string> perks) const {
  auto health = float(ValueAtLevel(StatsByLevel(unit.Rarity).HP, level, unit.Rarity, "health"));
  int healthPerks = CountPerk("Unnatural_Growth", GetUnlockedPerkIds(unit, level), perks);
  // Unlike the attack, health is truncated and has no minimum: 0.5 * 25 without perks gives 12.5,
  // which becomes 12.
  return Truncate(unit.HealthCoef * health * PerkFactor(healthPerks));
}

// The discount is 10% however many copies of the perk there are. A cost of 5 becomes 4.5, which is
// truncated to 4.
int DBUtils::ScaleCost(const UnitDefinition& unit, int level, std::span<const std::string> perks) const {
  bool isCheaper = CountPerk("Good_for_the_environment", GetUnlockedPerkIds(unit, level), perks) > 0;
  return isCheaper ? Truncate(float(unit.EnergyCost) * 0.9f) : unit.EnergyCost;
}

// Levels above the end of the table use its last entry: with 10 entries, level 12 gets the attack
// of level 10. Only levels below 1 and an empty table are errors.
int DBUtils::ScaleCharacterAttack(int level) const {
  if (level < 1 || data.UserLevels.empty()) throw Error("there is no player level " + std::to_string(level));
  return data.UserLevels[std::min(size_t(level), data.UserLevels.size()) - 1].Attack;
}

// Spells.

const SpellDefinition& DBUtils::SpellOf(const UnitDefinition& unit) const { return data.Spells[unit.Speciality]; }

int DBUtils::ScaleSkillAttack(const UnitDefinition& unit, int level) const {
  return ScaleSkillAttack(level, SpellOf(unit).Value, unit.Rarity);
}

int DBUtils::ScaleSkillAttack(int level, float powerCoef, std::string_view rarity) const {
  // Unlike ScaleAttack, this accepts levels outside the rarity's range and moves them to the
  // nearest end. The lookup below can still throw if the damage table is shorter than the maximum
  // level in the settings.
  level = std::min(std::max(level, 1), data.Globals.GetMaxUnitLevel(rarity));
  auto damage = float(ValueAtLevel(StatsByLevel(rarity).Damage, level, rarity, "damage"));
  return std::max(1, Truncate(damage * powerCoef));
}

float DBUtils::ScaleSpellAoE(const SpellDefinition& spell, int level) const {
  return spell.Area + spell.AreaCoef * float(level - 1);
}
float DBUtils::ScaleSpellCooldown(const SpellDefinition& spell, int level) const {
  return spell.Cooldown + spell.CooldownCoef * float(level - 1);
}
float DBUtils::ScaleSpellTime(const SpellDefinition& spell, int level) const {
  return spell.Time + spell.TimeCoef * float(level - 1);
}
float DBUtils::GetSpellAreaOfEffect(const UnitDefinition& unit, int level) const {
  return ScaleSpellAoE(SpellOf(unit), level);
}
float DBUtils::GetSpellCooldown(const UnitDefinition& unit, int level) const {
  return ScaleSpellCooldown(SpellOf(unit), level);
}
float DBUtils::GetSpellDuration(const UnitDefinition& unit, int level) const {
  return ScaleSpellTime(SpellOf(unit), level);
}

// Levels.

int DBUtils::GetLevelUpPrice(int level, std::string_view rarity) const {
  return ValueAtLevel(StatsByLevel(rarity).SC, level, rarity, "price");
}
int DBUtils::GetLevelUpXpGain(int level, std::string_view rarity) const {
  return ValueAtLevel(StatsByLevel(rarity).XpGain, level, rarity, "experience");
}
int DBUtils::GetLevelUpCount(int level, std::string_view rarity) const {
  return ValueAtLevel(StatsByLevel(rarity).Copies, level, rarity, "copies");
}
int DBUtils::GetStarsFromLevel(int level, std::string_view rarity) const {
  return ValueAtLevel(StatsByLevel(rarity).Evo, level, rarity, "stars");
}

// Looks for an exact match. With the star table 0, 0, 1, 1, 2, one star is first found at index 2,
// which is level 3.
int DBUtils::GetLevelFromStars(int star, std::string_view rarity) const {
  const std::vector<int>& stars = StatsByLevel(rarity).Evo;
  auto found = std::ranges::find(stars, star);
  return found == stars.end() ? 0 : int(found - stars.begin()) + 1;
}

float DBUtils::GetRatioFromLevel(std::string_view rarity, int level) const {
  return float(level) / float(data.Globals.GetMaxUnitLevel(rarity));
}

int DBUtils::GetLevelFromRatio(std::string_view rarity, float ratio) const {
  return std::max(1, Truncate(float(data.Globals.GetMaxUnitLevel(rarity)) * ratio));
}

// Prices.

Cost DBUtils::GetStoreItemCost(const StoreItem& item) const {
  // A discount only counts in a currency that has a price. Otherwise, a price of 0 with a discount
  // of 5 would give -5.
  return {.Soft = item.SC > 0 ? item.SC - item.SCDiscount : 0, .Hard = item.HC > 0 ? item.HC - item.HCDiscount : 0};
}

Cost DBUtils::GetChestCost(const SlotChestDefinition& chest) const {
  return {.Hard = std::max(0, chest.PriceHC - chest.DiscountHC)};
}

Cost DBUtils::GetDirectCumulativeCost(const Usr::User& user, std::string_view type) const {
  const Usr::Data::TimedUserEffect* effect = FindEffect(user, type);
  // The effect's counter selects the step. Without an effect, the first step applies, and once the
  // counter passes the end of the list, the price stays at the last step.
  const CumulativeCost& step = AtOrLast(data.CumulativeCosts[type], effect ? effect->Counter : 0, type);
  return {.Soft = step.DirectSC, .Hard = step.DirectHC};
}

Cost DBUtils::GetLinearCumulativeCost(const Usr::User& user, std::string_view type, int baseValue) const {
  const Usr::Data::TimedUserEffect* effect = FindEffect(user, type);
  // Only the first entry's coefficient matters here. With a coefficient of 0.5, a base value of 10
  // and a counter of 3, the price is 3 * 5 = 15. Without an effect it is 0, but an empty list
  // throws even then.
  float step = AtOrLast(data.CumulativeCosts[type], 0, type).Coef * float(baseValue);
  return {.Hard = effect ? Truncate(float(effect->Counter) * step) : 0};
}

int DBUtils::GetPvpRefreshCost() const { return data.Globals.SCCostForPvpRefresh(); }

// Enemies.

// In all leagues, the energy of AI opponents normally recharges as fast as the player's. BattleConfig can change this
// for some missions.
float DBUtils::GetAiEnergyFlow(int) const { return data.Globals.EnergyRechargeSpeedMs; }

int DBUtils::GetInitialAIEnergy(int league) const {
  // Leagues without an entry of their own use the general starting energy from the settings.
  const LeagueEnergyCoefs* coefs = data.AIEnergyCoefs.Find(league);
  return coefs ? coefs->InitialEnergy : data.Globals.InitialEnergyAmount;
}

// Power.

int DBUtils::CalculateTeamPower(std::span<const Usr::Data::PublicUnit> team) const {
  double power = 0;
  // An empty slot has an empty id, so it must be skipped before the id is looked up among the
  // units.
  for (const Usr::Data::PublicUnit& unit : team) power += unit.Id.empty() ? 0 : CalculateUnitPower(unit.Id, unit.Level);
  return Truncate(power);
}

int DBUtils::CalculateTeamPower(std::span<const Usr::Data::CardInfo* const> team) const {
  double power = 0;
  for (const Usr::Data::CardInfo* card : team) power += card ? CalculateUnitPower(card->Id, card->Level) : 0;
  return Truncate(power);
}

int DBUtils::CalculateTeamPower(std::span<const EnemyDefinition::EnemyUnit> team) const {
  double power = 0;
  for (const EnemyDefinition::EnemyUnit& unit : team) power += CalculateUnitPower(unit.UnitId, unit.Level);
  return Truncate(power);
}

// A unit's power is the sum of four values: how fast it kills a level 1 common unit, how many hits from such a unit it
// survives, its range and its splash range. The constants determine the weight of each value. Missions define the power
// of their opponents on the same scale, so they have to be adjusted if the constants change.
int DBUtils::CalculateUnitPower(std::string_view unitId, int level) const {
  const UnitDefinition& unit = data.Units[unitId];
  if (unit.UnitType == "Spell") return CalculateSpellPower(unit, level);
  // A level 1 common card is the yardstick for both halves of the fight: its health for the
  // offence and its damage for the defence.
  double baseDamage = ValueAtLevel(StatsByLevel("Common").Damage, 1, "Common", "damage");
  double baseHealth = ValueAtLevel(StatsByLevel("Common").HP, 1, "Common", "health");

  // Only perks unlocked by stars count, as no extra perks are passed. An attack of 0 makes this
  // infinite; with a cooldown above 0, the kill time is then infinite too and `offence` becomes 0.
  double hitsToKill = baseHealth / ScaleAttack(unit, level);
  // The first hit takes AttackSpeed and each further one AttackCooldown, with fractions of a hit
  // counted in proportion. With 100 base health, an attack of 40, a speed of 0.5 and a cooldown of
  // 1, that is 2.5 hits and 1.5 * 1 + 0.5 = 2 seconds.
  double killTime =
      hitsToKill < 1 ? hitsToKill * unit.AttackSpeed : (hitsToKill - 1) * unit.AttackCooldown + unit.AttackSpeed;
  // For kill times under 2 seconds, `offence` is at least 2, which is its value at exactly 2 seconds. Otherwise,
  // killing faster could reduce the power.
  double offence =
      killTime >= 2 ? 1 / (killTime - 1.5) : std::max(5.1 + double(float(std::log(killTime)) * -25.0f), 2.0);

  double hitsSurvived = ScaleHealth(unit, level) / baseDamage;
  double toughness = hitsSurvived <= 1 ? 0.5 : (hitsSurvived - 1) * 2.2f + 0.5;
  // The defence grows with the square of the toughness up to 5 and almost linearly after that, so
  // very high health doesn't dominate the total. Surviving 3 hits gives a toughness of 4.9 and a
  // defence of about 9.6.
  double defence = toughness <= 5 ? (-0.1 * toughness + 0.015) + 0.42 * (toughness * toughness)
                                  : (0.447 * toughness + 10.6) + -0.000252 * (toughness * toughness);

  // The first 2 units of range are free. A range of 6 leaves 4, which gives 28 - 0.224 = 27.776,
  // rounded to 27.8. The result is capped at 100.
  double extraRange = std::max(0.0f, unit.Range - 2.0f);
  double reach = RoundToTenth(std::min(100.0, 7 * extraRange + -0.014 * (extraRange * extraRange)));
  // Adding 1 makes the logarithm 0 for units without splash. A splash range of 1 gives 19.6.
  double splash = RoundToTenth(std::log10(unit.SplashRange + 1.0) * 65);

  double power = offence + defence + reach + splash;
  // For a unit that has neither an attack nor a cooldown, `killTime` is infinity times 0, which is NaN.
  return std::isnan(power) ? CalculateSpellPower(unit, level) : Truncate(power);
}

// The power of common spells rises from 30 at level 1 to 100 at level 40. For all other spells, it rises from 35 at
// level 1 to 110 at level 20.
int DBUtils::CalculateSpellPower(const UnitDefinition& unit, int level) const {
  // For example, a common spell at level 14 has gained 13 levels: 30 + 70 * 13 / 39 = 53.3,
  // truncated to 53.
  auto levelsGained = float(level - 1);
  return Truncate(unit.Rarity == "Common" ? 30.0f + 70.0f * levelsGained / 39.0f
                                          : 35.0f + 75.0f * levelsGained / 19.0f);
}

// Leagues and missions.

const LeagueDefinition& DBUtils::GetLeague(std::string_view arena, int leagueIndex) const {
  const std::vector<LeagueDefinition>& leagues = data.Leagues[arena];
  if (leagueIndex >= 0 && size_t(leagueIndex) < leagues.size()) return leagues[size_t(leagueIndex)];
  throw Error("the arena " + std::string(arena) + " has no league " + std::to_string(leagueIndex));
}

// Returns the mission's number, counted across the whole map as if each region had MISSIONS_PER_TILE missions.
int DBUtils::GetMissionNumber(std::string_view missionId) const {
  const Mission* mission = data.Missions.Find(missionId);
  if (!mission) return -1;
  if (mission->League == 0) return 0;  // The mission isn't on the map.
  // Tiers are 1-based, so this counts the regions before the mission's own within its league. The
  // loop adds the regions of all earlier leagues. If league 1 has 5 regions, the mission with
  // league 2, tier 3 and order 4 gets 4 + (2 + 5) * 10 = 74.
  int earlierRegions = mission->Tier - 1;
  for (int league = 1; league < mission->League && size_t(league) <= data.MapProgress.size(); league++) {
    earlierRegions += int(data.MapProgress[size_t(league) - 1].size());
  }
  return mission->Order + earlierRegions * MISSIONS_PER_TILE;
}

// Compares the league first, then the tier, then the order. The comparison is strict, so a mission
// is never after itself.
bool DBUtils::IsMissionAfter(std::string_view missionId1, std::string_view missionId2) const {
  const Mission& a = data.Missions[missionId1];
  const Mission& b = data.Missions[missionId2];
  return std::tie(a.League, a.Tier, a.Order) > std::tie(b.League, b.Tier, b.Order);
}

bool DBUtils::IsAvailable(const UnitDefinition& unit, std::string_view reachedPveMission, int reachedPvpLeague,
                          std::span<const std::string> ignoreIds) const {
  if (!unit.InTheGame || unit.UnlockedInLeague > reachedPvpLeague) return false;
  // New players haven't reached any mission yet, so their `reachedPveMission` is empty.
  bool areMissionsKnown = data.Missions.Contains(unit.UnlockedInGame) && data.Missions.Contains(reachedPveMission);
  // The player has to be past the unlocking mission; having reached just that mission isn't
  // enough. `areMissionsKnown` must be tested first, because IsMissionAfter looks up both ids
  // without checking that they exist.
  bool isUnlocked =
      unit.UnlockedInGame.empty() || (areMissionsKnown && IsMissionAfter(reachedPveMission, unit.UnlockedInGame));
  return isUnlocked && std::ranges::find(ignoreIds, unit.Id) == ignoreIds.end();
}

// Any negative league selects all leagues. The pointers refer to the database's own missions, and
// missions with equal positions keep the database's order.
std::vector<const Mission*> DBUtils::GetSortedMissions(int league) const {
  const bool isAnyLeague = league < 0;
  std::vector<const Mission*> sorted;
  for (const auto& [id, mission] : data.Missions) {
    if (isAnyLeague || mission.League == league) sorted.push_back(&mission);
  }
  std::ranges::stable_sort(
      sorted, {}, [](const Mission* mission) { return std::tuple(mission->League, mission->Tier, mission->Order); });
  return sorted;
}

std::vector<const UnitDefinition*> DBUtils::GetAllAvailableUnits(std::string_view reachedPveMission,
                                                                 int reachedPvpLeague,
                                                                 std::span<const std::string> ignoreIds) const {
  std::vector<const UnitDefinition*> available;
  for (const auto& [id, unit] : data.Units) {
    if (IsAvailable(unit, reachedPveMission, reachedPvpLeague, ignoreIds)) available.push_back(&unit);
  }
  return available;
}

std::vector<const UnitDefinition*> DBUtils::GetAllAvailableUnitsWithKeyword(
    std::string_view keyword, std::string_view reachedPveMission, int reachedPvpLeague,
    std::span<const std::string> ignoreIds) const {
  std::vector<const UnitDefinition*> available;
  // The result follows the order of the keyword's list, not that of the units.
  for (const std::string& id : data.Keywords[keyword]) {
    const UnitDefinition& unit = data.Units[id];
    if (IsAvailable(unit, reachedPveMission, reachedPvpLeague, ignoreIds)) available.push_back(&unit);
  }
  return available;
}

// A requirement without missions depends on the level alone, since all_of is true for an empty
// list.
bool DBUtils::FulFillRequirements(const Requirement& requirement, const Usr::User& user) const {
  return user.Profile.Level >= requirement.Level &&
         std::ranges::all_of(requirement.Missions, [&](const std::string& id) { return user.IsMissionFinished(id); });
}

// Chests.

std::map<std::string, ChestHint> DBUtils::GetChestHints(std::string_view chestId) const {
  std::map<std::string, ChestHint> hints;
  // Adding every rarity up front means that the result also contains those the chest can't give,
  // and that a failed search below reveals an unknown rarity.
  for (std::string_view rarity : Rarities) hints.emplace(rarity, ChestHint());
  for (const ChestItemList& item : data.ChestContent[chestId]) {
    const ItemListInfo* itemList = data.ItemListDefs.Find(item.ItemList);
    if (!itemList) continue;
    auto hint = hints.find(itemList->RarityHint);
    if (hint == hints.end())
      throw Error("the list " + item.ItemList + " in chest " + std::string(chestId) + " has no rarity \"" +
                  itemList->RarityHint + "\"");
    // Guaranteed amounts of the same rarity add up over all lists: minimums of 2 and 3 give 5.
    if (item.IsGuaranteed()) hint->second.Guaranteed += item.MinAmount;
    else hint->second.Chance = true;
  }
  // Only mention the chance for rarities without guaranteed cards.
  for (auto& [rarity, hint] : hints) hint.Chance = hint.Chance && hint.Guaranteed <= 0;
  return hints;
}

std::string DBUtils::GetScaledChestId(std::string_view chestType, const Usr::User& user) const {
  const std::vector<std::string>* chests = data.SlotChestProgression.Find(chestType);
  if (!chests) return "";
  // A player without a recorded league in this arena gets the first chest. A league beyond the end
  // of the list gets the last one.
  const int* league = user.Profile.HighestLeagueIndexes.Find(user.MainArena());
  return AtOrLast(*chests, league ? *league : 0, chestType);
}

std::string DBUtils::GetUnitSpeedText(std::string_view type, float value) const {
  for (const SpeedTextLabel& label : data.SpeedTexts[type]) {
    // The lower bound is exclusive and the upper one inclusive, so adjacent ranges can share a
    // bound: with 0 to 1 and 1 to 2, a value of 1 gets the first label. A value outside all ranges
    // gives an empty text.
    if (float(label.Min) < value && value <= float(label.Max)) return label.Text;
  }
  return "";
}

CustomSettings DBUtils::SelectBattleSettings(std::string_view eventId, std::string_view arena, std::string_view mode,
                                             std::string_view missionId, const Usr::User* user) const {
  std::string_view firstSet = "Pve";
  if (!eventId.empty()) firstSet = eventId;
  else if (arena == data.Globals.MapArena) firstSet = arena;
  else if (mode == "Hotseat" || mode == "Sync") firstSet = mode;

  CustomSettings rules = data.CustomSettings[CustomSettings::Default];
  // The order matters: the mission's set comes last so that it wins over the first set. Names
  // without a set are skipped.
  for (std::string_view name : {firstSet, missionId}) {
    if (const CustomSettings* overrides = data.CustomSettings.Find(name)) rules = rules.Combine(*overrides);
  }
  if (!user || eventId.empty() || !rules.HunterCounter->Enabled) return rules;

  // In a hunter event, only kills by certain cards count. The reward tier after the last claimed one lists these cards.
  const std::vector<LiveOpsEventTier>& tiers = data.LiveOpsEvents[eventId].RewardTiers;
  const auto& events = user->Profile.LiveOpsEvents;
  auto progress = std::ranges::find(events, eventId, &Usr::Data::ActiveLiveOpsEvent::Id);
  // A player without progress in this event keeps the hunters from the rules. The check for empty
  // tiers also keeps AtOrLast from throwing.
  if (progress == events.end() || tiers.empty()) return rules;
  // Change a copy, because the pointer in `rules` may still share its section with the database,
  // where a change would affect later battles.
  auto hunters = std::make_shared<BattleHunterCounter>(*rules.HunterCounter);
  // With RewardTierClaimed at 0, this reads the tier at index 1. Once the last tier is claimed,
  // its cards keep counting.
  hunters->Hunters = AtOrLast(tiers, progress->RewardTierClaimed + 1, eventId).GetHunterIds();
  rules.HunterCounter = std::move(hunters);
  return rules;
}

}  // namespace App::Db
