/*
 * Finds mistakes in the world document and the translated texts, and describes each one in a
 * message. CheckWorld parses the document and uses it in two forms: Checker walks the raw JSON to
 * follow ids, and the other functions examine the typed WorldDocument that is read from it. They
 * share one Checker, which collects the messages and caches the sets of known ids. A mistake
 * doesn't stop the checks, so later ones must cope with ids that don't exist, and usually skip
 * them because CheckLinks reports them. Only the final conversion requires a document without
 * problems.
 */
#include "data/world_check.h"

#include <fmt/core.h>

#include <algorithm>
#include <cctype>
#include <functional>
#include <map>
#include <set>
#include <tuple>

#include "data/battle_rules.h"
#include "data/chest_records.h"
#include "data/custom_settings.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/quest_tasks.h"
#include "data/shop_records.h"
#include "data/spell_kinds.h"
#include "data/world_document.h"

namespace App::Db {

namespace {

// The paths below refer to ids in the world document: "*" matches any member or item, "**" matches any number of
// levels, and "#" at the end matches the keys instead of the values.

// All ids at `path` must be keys of the `target` table, or members of the set that Checker::Ids defines for this name.
struct Link {
  const char* path;
  // Checker::Ids treats a name that it doesn't define as the path of a table. "Spells" therefore
  // stands for the keys of that table, and "Ai.Definitions" for those of a nested one.
  const char* target;
};
// A "#" path checks the keys of a table. The pair ChestContent.# and ChestDefs.# does so in both
// directions, so the two tables must have the same keys. An id that is absent or empty passes, so
// a link doesn't make a member mandatory.
constexpr Link links[] = {
    {"Minions.*.Faction", "Factions"},
    {"Minions.*.Rarity", "rarities"},
    {"Minions.*.Type", "types of units"},
    {"Minions.*.Size", "sizes"},
    {"Factions.#", "known factions"},
    {"Minions.*.Speciality", "Spells"},
    {"Minions.*.UnlockedInGame", "missions"},
    {"Minions.*.UnlockedInShop", "missions"},
    {"MinionPerks.#", "Minions"},
    {"MinionPerks.*.*.Perk", "Perks"},
    {"Perks.#", "perks that do something"},
    {"Perks.*.ReplacesPerk", "Perks"},
    {"PerkConstructs.**.UnitId", "Minions"},
    {"PerkConstructs.**.SpellType", "Spells"},
    {"TimingDb.AttackTimings.#", "Minions"},
    {"TimingDb.AttackDurations.#", "Minions"},
    {"Keywords.*.*", "Minions"},
    {"KeywordSequences.*.Keywords.*", "keywords"},
    {"PartyTemplates.*.Keywords.*", "keywords"},
    {"Missions.*.UnlocksThrough", "missions"},
    {"Missions.*.CustomSetings", "CustomSettings"},  // Misspelled in the world document, too.
    {"PvpMissions.*.UnlocksThrough", "missions"},
    {"PvpMissions.*.CustomSetings", "CustomSettings"},
    {"Env.MissionEnvironments.#", "missions"},
    {"Ai.Missions.#", "missions"},
    {"Ai.Missions.*.PatternId", "Ai.Definitions"},
    {"Ai.Definitions.*.EnemyTeam.Name", "EnemySummoners"},
    {"Ai.Definitions.*.EnemyTeam.Units.*.UnitId", "Minions"},
    {"Ai.Definitions.*.EnemyTeam.Units.*.ExtraPerks.*", "Perks"},
    {"MapProgress.*.*.TileQuestId", "Quests"},
    {"MapProgress.*.*.SilverChest", "ChestDefs"},
    {"MapProgress.*.*.GoldenChest", "ChestDefs"},
    {"MapLeagueRewards.*.LastMission", "missions"},
    {"MapLeagueRewards.*.Reward", "ChestDefs"},
    {"SpecialMissionRewards.#", "missions"},
    {"SpecialMissionRewards.*.SpecialCardReward", "cards for players"},
    {"SpecialMissionRewards.*.OneTimeCardReward", "cards for players"},
    {"OverrideChests.#", "missions"},
    {"OverrideChests.*.Overriden", "ChestDefs"},
    {"ChestContent.#", "ChestDefs"},
    {"ChestDefs.#", "ChestContent"},
    {"ChestContent.*.*.ItemList", "ItemListDefs"},
    {"ItemListDefs.*.RarityHint", "rarities"},
    {"ChestProgression.*.*", "ChestDefs"},
    {"ChestChain.*.*", "ChestProgression"},
    {"ClanChestTiers.*.ChestId", "ChestDefs"},
    {"ClanDonations.#", "rarities"},
    {"Leagues.*.LeagueVictoryCard", "cards for players"},
    {"Leagues.*.LeagueVictoryChest", "ChestDefs"},
    {"Leagues.*.GoldenChest", "ChestDefs"},
    {"Leagues.*.SilverChest", "ChestDefs"},
    {"Leagues.*.WoodenChest", "ChestDefs"},
    {"StoreItems.ChestShop.*.Value", "ChestProgression"},
    {"StoreItems.ChestShop.*.VipValue", "ChestProgression"},
    {"StoreItems.*.*.Unlock", "missions"},
    {"Quests.*.RewardChest", "ChestDefs"},
    {"Quests.*.RewardCard", "cards for players"},
    {"Quests.*.Category", "difficulties"},
    {"Quests.*.QuestType", "types of quests"},
    {"Quests.*.Unlock.*.Type", "conditions"},
    {"Quests.*.Lock.*.Type", "conditions"},
    {"Quests.*.Tasks.*.Type", "tasks"},
    {"LiveOpsMissions.#", "LiveOpsEvents"},
    {"LiveOpsMissions.*.*.ChestType", "ChestProgression"},
    {"LiveOpsMissions.*.*.CustomSetings", "CustomSettings"},
    {"LiveOpsEvents.*.MissionIds.*", "missions"},
    {"LiveOpsEvents.*.RewardTiers.*.ChestId", "ChestDefs"},
    {"LiveOpsEvents.*.RewardTiers.*.CardId", "cards for players"},
    {"LiveOpsEvents.*.RewardTiers.*.GearId", "gear"},
    {"LiveOpsEvents.*.LadderRewards.*.ChestId", "ChestDefs"},
    {"LiveOpsEvents.*.LadderRewards.*.CardId", "cards for players"},
    {"LiveOpsEvents.*.LadderRewards.*.GearId", "gear"},
    {"Globals.VideoAdsEnabler", "missions"},
    {"Globals.AssetBundlesCheck", "missions"},
    {"Globals.FreeChestId", "ChestProgression"},
};

// Ids that the world document must contain, because the game's code refers to them.
struct RequiredIds {
  const char* table;
  std::vector<const char*> ids;
};
// The table names are passed to Checker::Ids, just like the targets of links. "shop items", for
// example, stands for the values of the items in the shop, not for the keys of a table. If code
// starts to refer to another fixed id, add it here, so that removing it from the document is
// noticed.
const RequiredIds requiredIds[] = {
    {"missions",
     {"l00_t00_tut1001", "l01_t01_pve01", "l01_t01_pve03", "l01_t01_pvp04", "l01_t01_pvp05", "l01_t01_pvp07",
      "l01_t02_pvp01", "l01_t02_pvp10", "l02_t01_pvp01"}},
    {"environments", {"Env_01_a_forest"}},
    {"arenas", {"arena", "trophyArena"}},
    {"gear", {"SummonerMale", "SummonerFemale"}},
    {"CustomSettings", {"default", "Pve", "Sync", "Hotseat"}},
    {"Perks", {"Cleave", "Brutalo", "Unnatural_Growth", "Good_for_the_environment"}},
    {"Minions",
     {"Peasant1", "Grandpa1", "Zazari1", "Blacksmith1", "Druid1", "Rocket1", "Alchemist1", "Paladin1", "Mine1",
      "Shaman1", "Sniper1", "Goblin1", "Wall1", "Mortar1", "Barrel1", "Lightning1", "FirePillar1"}},
    {"ChestProgression", {"FreeChestBronze"}},
    {"ChestChain", {"Default"}},
    {"shop items", {"FreeChestBronze", "free_coins"}},
    {"CumulativeCosts", {"Retry", "Replace_map", "Replace_arena"}},
    {"SpeedTexts", {"Movement", "Attack"}},
    {"Globals", {"SummonerMaxLevel", "PVPExchanceOpponentSCCost", "MinionBaseMovementSpeed"}},
};

// Paths whose values are text keys. The names of cards aren't listed, because one name can stand
// for several keys: CheckTexts works those out from the card's numbers of stars.
constexpr const char* textPaths[] = {
    "Minions.*.Description",
    "Perks.*.Name",
    "Perks.*.Description",
    "EnemySummoners.*.Name",
    "MapLeagueRewards.*.Name",
    "ChestDefs.*.Name",
    "ChestDefs.*.Description",
    "Leagues.*.ArenaName",
    "Leagues.*.LeagueName",
    "Quests.*.QuestNameID",
    "Quests.*.QuestDescID",
    "SpeedTexts.*.*.Text",
    "LiveOpsEvents.*.Name",
    "LiveOpsEvents.*.Description",
    "LiveOpsEvents.*.WaitingDescription",
};

// Settings that have to be greater than 0, because the game divides by them or uses them as intervals.
constexpr const char* positiveSettings[] = {"EnergyRechargeSpeedMs", "EnergyMax",
                                            "AITeamPowerStep",       "ShowInterstitialEachXMission",
                                            "PoisonTickMs",          "AuraTickMs",
                                            "FrozenTickMs",          "DecayTick",
                                            "MeteorFrequency",       "MeteorTimeUntilMaxRate"};

// A tutorial must not start before the feature that it explains is unlocked.
struct LessonUnlock {
  // Matches the Id of an entry in TutorialFlow.
  const char* lesson;
  // A member of Globals. It holds either a mission's id or a level, and CheckLessons only handles
  // missions.
  const char* setting;
};
constexpr LessonUnlock lessonUnlocks[] = {
    {"ChangeUnit", "PartyLockedLevelOrMission"},          {"NewQuests", "QuestsLockedLevelOrMission"},
    {"NewQuestsCompleted", "QuestsLockedLevelOrMission"}, {"LandingArena", "ArenaLockedLevelOrMission"},
    {"ArenaUnlocked", "ArenaLockedLevelOrMission"},       {"ShopFreeItems", "ShopLockedLevelOrMission"},
    {"ShopFreeChest", "ShopLockedLevelOrMission"},        {"ClanUnlocked", "ClanLockedLevelOrMission"}};

using Visitor = std::function<void(const std::string& location, const std::string& id)>;

// Calls `visit` for each id that matches `path`, with the id's location in the document. In `path`, "*" matches any
// member or item, "**" matches any number of levels, and "#" at the end matches the keys instead of the values.
void VisitIds(JsonView node, std::string_view path, const std::string& location, const Visitor& visit) {
  // The whole path has matched. Only texts and numbers count as ids, so a path that ends at a
  // list, an object or a boolean visits nothing.
  if (path.empty()) {
    if (node.IsText() || node.IsNumber()) visit(location, node.Text());
    return;
  }
  std::string_view step = path.substr(0, path.find('.'));
  // "Minions.*.Type" is split into "Minions" and "*.Type". The last step has no dot after it, so
  // the position is limited to the length of the path: substr would throw if it were beyond the
  // end.
  std::string_view rest = path.substr(std::min(step.size() + 1, path.size()));
  auto locationOf = [&](std::string_view name) {
    return location.empty() ? std::string(name) : location + "." + std::string(name);
  };
  if (step != "*" && step != "**" && step != "#") {
    // A member that is absent ends this branch silently. That is why optional members need no
    // special treatment in the tables of paths.
    if (!node[step].IsAbsent()) VisitIds(node[step], rest, locationOf(step), visit);
    return;
  }
  if (step == "**") VisitIds(node, rest, location, visit);  // "**" also matches zero levels.
  // Items in a list have no names, so their index takes the place of the key in the location, as
  // in "Quests.q.Tasks.0.Type".
  size_t index = 0;
  for (auto [name, value] : node) {
    std::string key = node.IsList() ? std::to_string(index++) : std::string(name);
    // For "**", the unchanged path is passed on, so the search continues at any depth. Together
    // with the call above, "PerkConstructs.**.UnitId" finds a UnitId directly in PerkConstructs as
    // well as one that is several lists and objects further down.
    if (step == "#") visit(location, key);
    else VisitIds(value, step == "**" ? path : rest, locationOf(key), visit);  // "**" also matches deeper levels.
  }
}

// Collects the problems and answers which ids exist. It works on the raw JSON, so it can check
// members by their path, whether or not the typed records contain them. The checks outside this
// class use it for ReportProblem and Ids.
class Checker {
public:
  explicit Checker(JsonView document) : document(document) {}
  std::vector<std::string> Problems;

  template <class... Args>
  void ReportProblem(fmt::format_string<Args...> text, Args&&... args) {
    // The type fmt::format_string makes the compiler check the placeholders against the arguments,
    // so a message with a wrong format fails to build instead of failing when a problem is found.
    Problems.push_back(fmt::format(text, std::forward<Args>(args)...));
  }

  // Reports ids that refer to nothing, ids that the game needs but can't find, and entries whose
  // own id differs from their key. Several later checks skip unknown ids because this function has
  // reported them, so keep the two in step when you remove a link.
  void CheckLinks() {
    for (const Link& link : links) {
      const std::set<std::string>& known = Ids(link.target);
      VisitIds(document, link.path, "", [&](const std::string& location, const std::string& id) {
        // An empty id means that there is no reference, so it isn't looked up.
        if (!id.empty() && !known.contains(id))
          ReportProblem("{}: there is no \"{}\" in {}", location, id, link.target);
      });
    }
    for (const RequiredIds& required : requiredIds) {
      for (const char* id : required.ids) {
        if (!Ids(required.table).contains(id)) ReportProblem("{}: the game needs \"{}\"", required.table, id);
      }
    }
    for (const char* table : {"Minions", "Perks", "Spells", "Factions", "Missions", "Quests", "EnemySummoners"}) {
      CheckIdsMatchKeys(table, "Id");
    }
    for (auto [id, unit] : document["Minions"]) {  // A battle can't start with a card that lacks one of these members.
      // The links above accept members that are absent or empty, so those that a card must have
      // need this separate test.
      for (const char* member : {"Type", "Size", "Faction", "Rarity"}) {
        if (unit[member].IsNull() || unit[member] == Json("")) ReportProblem("Minions.{}.{}: is missing", id, member);
      }
    }
    // These tables have their own names for the member that repeats the key.
    CheckIdsMatchKeys("ChestDefs", "ChestId");
    CheckIdsMatchKeys("LiveOpsEvents", "EventId");
  }

  // Checks one language for all texts that the document refers to. CheckTranslations can't replace
  // this, because it only compares languages with each other and wouldn't notice a text that all
  // of them lack.
  void CheckTexts(const std::string& language, const std::map<std::string, std::string>& texts) {
    for (const char* path : textPaths) {
      VisitIds(document, path, "", [&](const std::string& location, const std::string& id) {
        if (!id.empty() && !texts.contains(id))
          ReportProblem("{}: the text {} is missing in {}", location, id, language);
      });
    }
    // Cards can have a different name for each number of stars: the game replaces the "1" in the text key with that
    // number.
    for (auto [id, unit] : document["Minions"]) {
      if (!unit["Name"].IsText() || !unit["Rarity"].IsText()) continue;
      std::set<std::string> names;
      // The rarity selects the list of stars by level, such as "CommonEvo". Levels often share a
      // number of stars, and the set keeps each name only once: for 1, 1, 2 and 3 stars, the key
      // "NAME1" gives NAME1, NAME2 and NAME3.
      for (auto [_, stars] : document["UnitStatsProgression"][unit["Rarity"].Text() + "Evo"]) {
        std::string name;
        // Replaces each "1" in the key, not just the last one. A key without a "1" stays as it is,
        // and needs only one text for all numbers of stars.
        for (char c : unit["Name"].RawText()) name += c == '1' ? stars.Write() : std::string(1, c);
        names.insert(name);
      }
      for (const std::string& name : names) {
        if (!texts.contains(name)) ReportProblem("Minions.{}.Name: the text {} is missing in {}", id, name, language);
      }
    }
  }

  void CheckPerks() {
    // Some perks add a button for their unit. With random decks, these buttons have no effect.
    bool hasRandomDecks = document["RandomDecks"]["Enabled"] == Json(true);
    for (auto [card, perks] : document["MinionPerks"]) {
      // Created anew for each card, because different cards may share a perk.
      std::set<std::string> perkIds;
      for (auto [_, unitPerk] : perks) {
        std::string perk = unitPerk["Perk"].IsText() ? unitPerk["Perk"].Text() : "";
        if (!perkIds.insert(perk).second) ReportProblem("MinionPerks.{}: the perk {} is listed twice", card, perk);
        // Searches the perk's construct at any depth, because effects can be nested. A perk
        // without a construct, such as one that is implemented in code, visits nothing. The
        // location isn't needed, as the message names the card and the perk.
        VisitIds(document["PerkConstructs"][perk], "**.Type", "", [&, card = card](auto&, const std::string& type) {
          if (hasRandomDecks && type == "CastEffect") {
            ReportProblem("MinionPerks.{}: {} adds a button, which has no effect while RandomDecks are enabled", card,
                          perk);
          }
        });
      }
    }
  }

  // Checks that no tutorial starts before the feature that it explains is unlocked. Ignores features that are unlocked
  // by a level instead of a mission.
  void CheckLessons() {
    for (auto [_, lesson] : document["TutorialFlow"]) {
      for (const LessonUnlock& unlock : lessonUnlocks) {
        // A setting that isn't text is a level, which can't be compared with a position on the
        // map.
        if (lesson["Id"] != Json(unlock.lesson) || !document["Globals"][unlock.setting].IsText()) continue;
        std::string unlockingMission(document["Globals"][unlock.setting].RawText());
        std::string precedingMission(lesson["Condition1"].IsText() ? lesson["Condition1"].RawText() : "");
        // The lesson is fine if the player can't have won the preceding mission without winning
        // the unlocking one, or if both are the same. A lesson whose Condition1 isn't text has no
        // such mission, so it is reported. Settings with an unknown mission are skipped.
        if (Ids("missions").contains(unlockingMission) && !IsPrerequisite(unlockingMission, precedingMission)) {
          ReportProblem("TutorialFlow.{}.Condition1: the lesson starts after {}, but {} unlocks what it explains",
                        unlock.lesson, precedingMission, unlockingMission);
        }
      }
    }
  }

  // Returns whether `earlier` has to be won before `mission`, or is the same mission.
  bool IsPrerequisite(const std::string& earlier, std::string mission) const {
    // Follows UnlocksThrough backwards from `mission`. If C unlocks through B, and B through A,
    // then A is found for C after two steps. The set stops the walk if missions unlock each other
    // in a circle, which would otherwise never end.
    std::set<std::string> visited;
    while (mission != earlier) {
      if (!visited.insert(mission).second) return false;
      // Missions of both tables can be in one chain, so the table is chosen again at each step. A
      // mission that is in neither has no predecessor here, which ends the walk with false.
      const char* table = document["Missions"][mission].IsAbsent() ? "PvpMissions" : "Missions";
      JsonView previous = document[table][mission]["UnlocksThrough"];
      if (!previous.IsText()) return false;
      mission = std::string(previous.RawText());
    }
    return true;
  }

  // Returns a set of ids. `name` is the name of a table in the document, or of one of the sets defined below.
  const std::set<std::string>& Ids(const std::string& name) {
    // Each set is computed on first use and then kept, so asking again is cheap. The returned
    // reference stays valid while other sets are added, because std::map doesn't move its entries.
    // The document must stay the same for as long as the Checker is used.
    auto [entry, isNew] = idSets.try_emplace(name);
    std::set<std::string>& ids = entry->second;
    if (!isNew) return ids;
    auto add = [&](const char* path) {
      VisitIds(document, path, "", [&](const std::string&, const std::string& id) { ids.insert(id); });
    };
    if (name == "rarities") {
      ids.insert(std::begin(Rarities), std::end(Rarities));
    } else if (name == "difficulties") {
      ids = {"Easy", "Normal", "Hard"};
    } else if (name == "types of quests") {
      ids = {"Static", "Daily"};
    } else if (name == "conditions") {
      ids = {"level", "mission", "quest"};
    } else if (name == "types of units") {
      ids = {"Fighter", "Ranger", "Tank", "Wildcard", "Spell"};
    } else if (name == "sizes") {
      ids = {"Small", "Normal", "Large", "Giant"};
    } else if (name == "known factions") {
      ids.insert(std::begin(Factions), std::end(Factions));
    } else if (name == "perks that do something") {
      // A perk has an effect if the document constructs it, if it is a spell, or if the code
      // implements it. The first two are read from the document, but the list below has to be
      // updated by hand when a perk is added to the code or removed from it.
      add("PerkConstructs.#");
      add("Spells.#");  // The first perk of a spell card is the spell itself.
      // These perks are implemented in the game's code.
      ids.insert({"Cleave", "Brutalo", "Unnatural_Growth", "Good_for_the_environment", "Quick", "Tempest", "Prepared",
                  "Boomerang1", "Shieldwall1", "Featherweight", "Fragile", "Champion", "Slow_resistance",
                  "Stun_resistance", "Poison_resistance", "_SummonUnit", "#Unmovable", "#Spawn"});
    } else if (name == "tasks") {
      // Taken from the enum itself, so new types of tasks are accepted without a change here.
      for (std::string_view task : EnumNames(TaskType())) ids.emplace(task);
    } else if (name == "cards for players") {  // Players can't own any other units.
      for (auto [id, unit] : document["Minions"]) {
        // Units that aren't in the game can still be used by opponents, whose links refer to
        // "Minions" instead of this set. Rewards refer to this set, so that a player can't be
        // promised a card that is only meant for enemies.
        if (unit["InTheGame"] == Json(true)) ids.emplace(id);
      }
    } else if (name == "missions") {
      add("Missions.#");
      add("PvpMissions.#");
      // Missions of live events count as missions too, although they are in a table of their own
      // and identified by a member instead of their key.
      add("LiveOpsMissions.*.*.Id");
    } else if (name == "environments") {
      add("Env.MissionEnvironments.*.Environment");
    } else if (name == "arenas") {
      add("Leagues.*.Arena");
    } else if (name == "types of chests") {
      add("ChestDefs.*.ChestType");
    } else if (name == "types of spells with a short name") {  // The short name is shown in quests.
      for (auto [id, spell] : document["Spells"]) {
        std::string type = spell["Type"].IsText() ? spell["Type"].Text() : "";
        // OfType returns the defaults, with an empty name, for types that it doesn't know.
        // Invulnerability is in its table but has no name either, so a quest can't ask for it,
        // while it can ask for MonkeyAcid.
        if (!SpellKind::OfType(type).Name.empty()) ids.insert(type);
      }
    } else if (name == "gear") {
      add("SummonerGear.*.ID");
    } else if (name == "shop items") {
      add("StoreItems.*.*.Value");
    } else if (name == "keywords") {
      add("Keywords.#");
      // The type of a unit is also one of its keywords, so sequences and party templates may use
      // types such as "Tank" even if the Keywords table has no such key.
      add("Minions.*.Type");
    } else {
      // The name is the path of a table, and its keys are the ids. If there is no such table, the
      // set stays empty, so a misspelled target leads to a report for each id instead of hiding
      // mistakes.
      add((name + ".#").c_str());
    }
    return ids;
  }

private:
  void CheckIdsMatchKeys(const char* table, const char* member) {
    for (auto [key, entry] : document[table]) {
      // Entries without the member pass, since only a different id is a contradiction.
      if (entry[member].IsText() && entry[member].RawText() != key) {
        ReportProblem("{}.{}.{}: expected its own key, found \"{}\"", table, key, member, entry[member].RawText());
      }
    }
  }

  JsonView document;
  std::map<std::string, std::set<std::string>> idSets;  // Filled by Ids.
};

// Returns the placeholders in `text`, such as "{*count*}", in alphabetical order.
std::vector<std::string_view> FindPlaceholders(std::string_view text) {
  // The views point into `text`, so it must outlive the result. A placeholder that occurs twice is
  // listed twice, so a translation has to repeat it as often as the reference does.
  std::vector<std::string_view> placeholders;
  for (size_t start = text.find("{*"); start != text.npos; start = text.find("{*", start + 1)) {
    // In "Win {*count*} times", the start is 4 and the closing brace is at 12, so the length is 12
    // - 4 + 1 = 9, which includes both braces.
    placeholders.push_back(text.substr(start, text.find('}', start) - start + 1));
  }
  // Translations may need a different word order, so the position of a placeholder must not matter
  // in the comparison.
  std::ranges::sort(placeholders);
  return placeholders;
}

// Texts are translated into new languages gradually. Missing texts are shown in English, and aren't reported as long as
// the language has fewer than half of the texts.
bool IsIncomplete(const TextTables::mapped_type& texts, const TextTables& tables) {
  // If the largest language has 1000 texts, one with 499 is incomplete and one with 500 isn't. The
  // largest language itself is never incomplete, so at least one language is checked in full.
  return std::ranges::any_of(tables, [&](const auto& other) { return texts.size() < other.second.size() / 2; });
}

// Compares each language with the union of all texts, so that no language has to be the complete
// one. This also finds texts that only one language has.
void CheckTranslations(const TextTables& tables, Checker& checker) {
  // For each text key, the first language that has the text, and the text in that language.
  std::map<std::string, std::pair<std::string, std::string>> allTexts;
  for (const auto& [language, texts] : tables) {
    // try_emplace keeps the first entry for a key, so the first language in the tables that has a
    // text becomes the reference for it.
    for (const auto& [id, text] : texts) allTexts.try_emplace(id, language, text);
  }
  for (const auto& [language, texts] : tables) {
    bool isUnfinished = IsIncomplete(texts, tables);
    for (const auto& [id, reference] : allTexts) {
      auto text = texts.find(id);
      // Only missing texts are excused in an unfinished language. The placeholders in the texts
      // that it does have are still compared below.
      if (text == texts.end() && isUnfinished) continue;
      if (text == texts.end())
        checker.ReportProblem("{}: the text {} is missing, {} has it", language, id, reference.first);
      else if (FindPlaceholders(text->second) != FindPlaceholders(reference.second))
        checker.ReportProblem("{}: the placeholders in {} differ from those in {}", language, id, reference.first);
    }
  }
}

// Returns the numbers in `text` that are written as digits or as one of the words below.
std::set<int> NumbersIn(std::string_view text) {
  static const std::map<std::string, int> words = {
      {"two", 2},     {"three", 3},     {"four", 4},      {"five", 5},     {"six", 6},      {"seven", 7},
      {"eight", 8},   {"nine", 9},      {"ten", 10},      {"twelve", 12},  {"fifteen", 15}, {"twenty", 20},
      {"thirty", 30}, {"fifty", 50},    {"hundred", 100}, {"zwei", 2},     {"drei", 3},     {"vier", 4},
      {"fünf", 5},    {"sechs", 6},     {"sieben", 7},    {"acht", 8},     {"neun", 9},     {"zehn", 10},
      {"zwölf", 12},  {"fünfzehn", 15}, {"zwanzig", 20},  {"dreißig", 30}, {"fünfzig", 50}, {"hundert", 100}};
  std::set<int> numbers;
  std::string word;
  // The bytes must be unsigned: std::isalnum and std::tolower have undefined behaviour for
  // negative values, which a plain char can have in UTF-8 text.
  for (unsigned char c : std::string(text) + " ") {  // The space ends the last word.
    // Bytes from 0x80 belong to UTF-8 characters such as the "ü" in "fünf", so they must not split
    // a word. Only ASCII letters are converted to lower case, which is enough to recognise "Fünf"
    // at the start of a sentence.
    if (c >= 0x80 || std::isalnum(c)) {
      word += char(c >= 0x80 ? c : std::tolower(c));
      continue;
    }
    // Words that mix digits and letters, such as "x2", aren't counted as numbers.
    if (auto found = words.find(word); found != words.end()) numbers.insert(found->second);
    else if (!word.empty() && std::ranges::all_of(word, [](char digit) { return digit >= '0' && digit <= '9'; }))
      numbers.insert(std::atoi(word.c_str()));
    word.clear();
  }
  return numbers;
}

// Reports quest conditions and tasks that refer to ids that don't exist.
void CheckQuests(const WorldDocument& world, Checker& checker) {
  using enum TaskType;
  // Defines which ids the parameter of each type of task refers to. The names on the right are
  // passed to Checker::Ids. Parameters of task types that aren't listed aren't checked, so add new
  // types here if they refer to an id.
  static const std::map<TaskType, const char*> paramTables = {{finishMission, "missions"},
                                                              {wonMissionPVE, "missions"},
                                                              {killedMinion, "Minions"},
                                                              {gotMinion, "Minions"},
                                                              {evolveMinion, "Minions"},
                                                              {killedMinionInFaction, "Factions"},
                                                              {leveledMinionFromFaction, "Factions"},
                                                              {killedMinionType, "types of units"},
                                                              {gotMinionType, "types of units"},
                                                              {gotMinionWithRarity, "rarities"},
                                                              {donateCardsOfRarity, "rarities"},
                                                              {openChestOnSnake, "types of chests"},
                                                              {openChestInArena, "types of chests"},
                                                              {useSpell, "types of spells with a short name"}};
  auto checkId = [&](const std::string& location, const std::string& id, const char* table) {
    // An empty id passes, so a task doesn't have to name a particular unit, faction or mission.
    if (!id.empty() && !checker.Ids(table).contains(id))
      checker.ReportProblem("{}: there is no \"{}\" in {}", location, id, table);
  };
  for (const auto& [id, quest] : world.Quests) {
    for (const auto* conditions : {&quest.Unlock, &quest.Lock}) {
      for (const auto& condition : *conditions) {
        // Both lists go through the same loop, so the address of the list tells which one it is.
        std::string location = fmt::format("Quests.{}.{}", id, conditions == &quest.Lock ? "Lock" : "Unlock");
        // Only these two types of conditions refer to ids. The third one, "level", has nothing to
        // look up.
        if (condition.Type == "mission") checkId(location, condition.Value, "missions");
        if (condition.Type == "quest") checkId(location, condition.Value, "Quests");
      }
    }
    for (size_t i = 0; i < quest.Tasks.size(); i++) {
      // An unknown type is parsed as none, which has no entry in the table. CheckLinks reports
      // such types.
      auto paramTable = paramTables.find(ParseEnum(quest.Tasks[i].Type, none));
      if (paramTable != paramTables.end())
        checkId(fmt::format("Quests.{}.Tasks.{}.Param", id, i), quest.Tasks[i].Param, paramTable->second);
    }
  }
}

// Reports quest descriptions with numbers that don't appear in the quest's tasks.
void CheckQuestTexts(const WorldDocument& world, const TextTables& tables, Checker& checker) {
  for (const auto& [id, quest] : world.Quests) {
    std::set<int> taskNumbers;
    // A number in a description can come from the count or from the parameter, so both are
    // accepted. A parameter that isn't a number gives 0, which means that a 0 in the description
    // is accepted as well.
    for (const auto& task : quest.Tasks) taskNumbers.insert({task.Count, std::atoi(task.Param.c_str())});
    for (const auto& [language, texts] : tables) {
      auto text = texts.find(quest.QuestDescID);
      if (text == texts.end()) continue;
      // If a task has a count of 20, "Win twenty battles" is fine, but "Win 10 battles" is
      // reported. This usually finds descriptions that weren't updated together with the task.
      // Numbers that a task asks for but the text leaves out aren't reported.
      for (int number : NumbersIn(text->second)) {
        if (!taskNumbers.contains(number))
          checker.ReportProblem("Quests.{}: {} in {} says {}, which no task asks for", id, quest.QuestDescID, language,
                                number);
      }
    }
  }
}

// Checks that each mission on the map unlocks the next one. Ignores camps, because they are beside the path.
void CheckMissionOrder(const WorldDocument& world, Checker& checker) {
  std::vector<const Mission*> path;
  for (const auto& [id, mission] : world.MapMissions) {
    if (!mission.IsCamp()) path.push_back(&mission);
  }
  // Both tables share one path on the map, so they must be merged before sorting. Otherwise, a
  // mission that unlocks through one from the other table would seem to be out of order.
  for (const auto& [id, mission] : world.PvpMissions) path.push_back(&mission);
  std::ranges::stable_sort(
      path, {}, [](const Mission* mission) { return std::tuple(mission->League, mission->Tier, mission->Order); });
  // Starts at the second mission, because the first one has nothing before it.
  for (size_t i = 1; i < path.size(); i++) {
    // Skip missions that don't exist, because CheckLinks reports them.
    const std::string &unlockingMission = path[i]->PreviousMissionId, &previousMission = path[i - 1]->Id;
    if (unlockingMission != previousMission && checker.Ids("missions").contains(unlockingMission))
      checker.ReportProblem("Missions.{}.UnlocksThrough: expected {}, which comes before it on the map, found {}",
                            path[i]->Id, previousMission, unlockingMission);
  }
}

// Checks that the leagues of each arena start at 0 trophies and have no gaps or overlaps.
void CheckLeagues(const WorldDocument& world, Checker& checker) {
  std::map<std::string, std::vector<const LeagueDefinition*>> arenas;
  for (const LeagueDefinition& league : world.AllLeagues) arenas[league.Arena].push_back(&league);
  for (auto& [arena, leagues] : arenas) {
    // The leagues may be listed in any order, and each arena has its own series of trophies, so
    // they are grouped by arena and sorted by start first.
    std::ranges::stable_sort(leagues, {}, &LeagueDefinition::Start);
    int expectedStart = 0;
    for (const LeagueDefinition* league : leagues) {
      if (league->Start != expectedStart)
        checker.ReportProblem("Leagues: {} {} should start at {} trophies, found {}", arena, league->League,
                              expectedStart, league->Start);
      // Both ends are inclusive: after a league from 0 to 99, the next one has to start at 100. A
      // start of 90 is an overlap, and 110 is a gap. The expectation follows the actual end of
      // each league, so one mistake isn't reported again for all later leagues.
      expectedStart = league->End + 1;
    }
  }
}

// Checks that scripted opponents only refer to states that exist, and that the lists in each state
// match the team. Patterns without any states are accepted.
void CheckBehaviours(const WorldDocument& world, Checker& checker) {
  for (const auto& [id, pattern] : world.AiDb.Definitions) {
    if (!pattern.States.empty() && !pattern.States.contains(pattern.BeginningState)) {
      checker.ReportProblem("Ai.Definitions.{}.BeginningState: there is no state {}", id, pattern.BeginningState);
    }
    size_t cardCount = pattern.EnemyTeam.Units.size();
    for (const auto& [number, state] : pattern.States) {
      std::string location = fmt::format("Ai.Definitions.{}.States.{}", id, number);
      auto checkList = [&](const char* name, size_t size) {
        // The lists are parallel to the cards of the team: entry 2 belongs to the third card. A
        // list may be left out completely, but one with a different length wouldn't match the
        // cards, for example after a card was added to the team.
        if (size != 0 && size != cardCount)
          checker.ReportProblem("{}.{}: expected one entry for each of {} cards, found {}", location, name, cardCount,
                                size);
      };
      checkList("Ratios", state.Ratios.size());
      checkList("ImmediateSpawns", state.ImmediateSpawns.size());
      checkList("FixedSpawnRate", state.FixedSpawnRate.size());
      for (const AI::ScriptedAITransition& transition : state.Transitions) {
        std::vector<int> nextStates = transition.NextRandomState;
        // The random states take precedence. The single next state is only checked if there are
        // none, so its value doesn't matter otherwise.
        if (nextStates.empty()) nextStates = {transition.NextState};
        constexpr int deletedState = -1;
        for (int nextState : nextStates) {
          // A transition may lead to -1 although no state has that number.
          if (nextState != deletedState && !pattern.States.contains(nextState))
            checker.ReportProblem("{}.Transitions: there is no state {}", location, nextState);
        }
      }
    }
  }
}

// Checks that villains on the map keep playing cards, at least a weak one every few seconds. If a villain pauses for
// longer, players think that it has given up.
void CheckVillains(const WorldDocument& world, Checker& checker) {
  constexpr float longestInterval = 8.5f;  // In seconds.
  for (const auto& [id, mission] : world.MapMissions) {
    const AI::ScriptedAIMission* script = world.AiDb.Missions.Find(id);
    // Missions without a script are skipped, and so are scripts whose pattern doesn't exist, which
    // CheckLinks reports.
    const AI::ScriptedAIPattern* pattern = script ? world.AiDb.Definitions.Find(script->PatternId) : nullptr;
    bool isFirstBattle = mission.League == 0;  // Its villain may wait, because a tutorial guides the player.
    if (!pattern || isFirstBattle) continue;
    // Each state has to fulfil both conditions on its own, because the villain can stay in any of
    // them for a while.
    for (const auto& [number, state] : pattern->States) {
      std::string location = fmt::format("Ai.Definitions.{}.States.{}", script->PatternId, number);
      if (std::ranges::count(state.ImmediateSpawns, true) == 0) {
        checker.ReportProblem("{}.ImmediateSpawns: expected true for a card, which the villain plays at once",
                              location);
      }
      // An interval of 0 or less doesn't count as regular play. 8.5 is still accepted, but 9
      // isn't. One card with a short interval is enough, so the others can be slower.
      auto isShort = [&](float interval) { return interval > 0 && interval <= longestInterval; };
      if (std::ranges::none_of(state.FixedSpawnRate, isShort)) {
        checker.ReportProblem("{}.FixedSpawnRate: expected an interval above 0 and at most {} s for a card", location,
                              longestInterval);
      }
    }
  }
}

// Checks that the tables for card damage, health, upgrade costs etc. have an entry for each level that a card can
// reach.
void CheckCardLevels(const WorldDocument& world, Checker& checker) {
  // Values for common cards are always needed, because the power of all units is measured against common ones.
  std::set<std::string> rarities = {"Common"};
  for (const auto& [id, unit] : world.Minions) {
    // Unknown rarities are left out, because there are no tables for them and CheckLinks reports
    // them already. Rarities that no card uses aren't checked, except for the common one.
    if (std::ranges::find(Rarities, unit.Rarity) != std::end(Rarities)) rarities.insert(unit.Rarity);
  }
  Globals settings(world.Settings);
  for (const std::string& rarity : rarities) {
    int levelCount = settings.GetMaxUnitLevel(rarity);
    if (levelCount < 1)
      checker.ReportProblem("Globals.MinionMaxLevel{}: expected 1 or more, found {}", rarity, levelCount);
    for (const char* valueName : {"Damage", "HP", "Evo", "Copies", "SC", "Xp"}) {
      // The tables are named after the rarity and the value, such as "EpicHP" or "RareCopies".
      const std::vector<int>* values = world.Progression.Find(rarity + valueName);
      // The lower limit of 1 keeps an invalid level count from causing trouble here: a negative
      // number would turn into a huge size_t. Tables may have more entries than there are levels.
      if (!values || values->size() < size_t(std::max(levelCount, 1))) {
        checker.ReportProblem("UnitStatsProgression.{}{}: expected {} entries, one for each level, found {}", rarity,
                              valueName, levelCount, values ? values->size() : 0);
      }
    }
    for (const char* valueName : {"Damage", "HP"}) {
      const std::vector<int>* values = world.Progression.Find(rarity + valueName);
      // Checked for all entries, even those above the highest level. Zeros are only ruled out for
      // these two values, since the last entry for costs or copies may be 0.
      if (values && std::ranges::any_of(*values, [](int value) { return value <= 0; })) {
        checker.ReportProblem("UnitStatsProgression.{}{}: expected only numbers above 0", rarity, valueName);
      }
    }
  }
}

// Checks the teams of scripted opponents: each unit needs a level that its rarity allows, and the
// levels within a team must be close together. A unit that stands out is more likely a typing
// mistake than a deliberate choice.
void CheckEnemyLevels(const WorldDocument& world, Checker& checker) {
  Globals settings(world.Settings);
  for (const auto& [id, pattern] : world.AiDb.Definitions) {
    for (const auto& unit : pattern.EnemyTeam.Units) {
      const UnitDefinition* definition = world.Minions.Find(unit.UnitId);
      // If the unit doesn't exist, don't report its level as too high: CheckLinks already reports the missing unit.
      int levelCount = definition ? settings.GetMaxUnitLevel(definition->Rarity) : unit.Level;
      if (unit.Level < 1 || unit.Level > levelCount) {
        checker.ReportProblem("Ai.Definitions.{}.EnemyTeam: expected a level from 1 to {} for {}, found {}", id,
                              levelCount, unit.UnitId, unit.Level);
      }
    }
    constexpr int maxDifference = 3;
    const auto& team = pattern.EnemyTeam.Units;
    auto [lowest, highest] = std::ranges::minmax_element(team, {}, &EnemyDefinition::EnemyUnit::Level);
    // For an empty team, minmax_element returns the end of the list twice, so the test for an
    // empty team has to come first. Levels 5 and 8 are still accepted together, but 5 and 9
    // aren't.
    if (!team.empty() && highest->Level - lowest->Level > maxDifference) {
      checker.ReportProblem(
          "Ai.Definitions.{}.EnemyTeam: expected levels that are {} apart at most, found {} for {}, {} for {}", id,
          maxDifference, lowest->Level, lowest->UnitId, highest->Level, highest->UnitId);
    }
  }
}

void CheckPlayerLevels(const WorldDocument& world, Checker& checker) {
  Globals settings(world.Settings);
  int playerLevelCount = settings.GetInt("SummonerMaxLevel", 1);
  // The table needs an entry for the highest level too, although no level follows it. User::AddXp
  // also stops at the end of this table, so a shorter one would lower the highest level that
  // players can reach.
  if (world.UserLevels.size() < size_t(std::max(playerLevelCount, 1))) {
    checker.ReportProblem("UserProgression: expected {} entries, one for each level up to SummonerMaxLevel, found {}",
                          playerLevelCount, world.UserLevels.size());
  }
  for (size_t i = 0; i < world.UserLevels.size(); i++) {
    // User::AddXp raises the level as long as the experience covers this number, so with 0 the
    // player would pass the level without earning anything. The path in the message uses the
    // index, which is one less than the level.
    if (world.UserLevels[i].XPNeeded > 0) continue;
    checker.ReportProblem("UserProgression.{}.XPNeeded: expected more than 0, found {}", i,
                          world.UserLevels[i].XPNeeded);
  }
}

// A series of numbers, each with its path in the document. A number that is lower or much higher than the previous one
// probably has a missing or an extra digit.
struct Series {
  double MaxRatio = 2.2;  // The maximum ratio between a number and the previous one.
  std::vector<std::pair<std::string, double>> Values;

  // With the default ratio, 100 may be followed by up to 220. In the series 100, 200, 450, the
  // last number is reported, because it is above 440. After a 0, any increase is accepted, as
  // there is no ratio.
  void Check(Checker& checker) const {
    for (size_t i = 1; i < Values.size(); i++) {
      double before = Values[i - 1].second, next = Values[i].second;
      bool isTooHigh = before > 0 && next > MaxRatio * before;
      if (next >= before && !isTooHigh) continue;
      // Stops at the first problem, because a single wrong number often makes the next one look
      // wrong too.
      return checker.ReportProblem("{}: {:.6g} is too low or too high after {:.6g}", Values[i].first, next, before);
    }
  }
};

// Checks series of numbers that should grow, such as a card's values at each level or the gems awarded by missions on
// the map.
void CheckGrowth(const WorldDocument& world, Checker& checker) {
  // A ratio this high leaves only decreases to be reported, for practical purposes.
  constexpr double unlimited = 1e9;
  for (const auto& [name, values] : world.Progression) {
    Series levelValues;
    // The numbers of copies and stars start very low, so they can grow faster at first.
    if (name.ends_with("Copies") || name.ends_with("Evo")) levelValues.MaxRatio = unlimited;
    for (size_t i = 0; i < values.size(); i++) {
      // The last level has no next one, so its entry may be 0.
      if (values[i] == 0 && i > 0 && i + 1 == values.size()) continue;
      levelValues.Values.emplace_back(fmt::format("UnitStatsProgression.{}.{}", name, i), values[i]);
    }
    levelValues.Check(checker);
  }
  Series hours{.MaxRatio = unlimited};  // The time that chests take to unlock.
  // The chests are compared in the order of their table, so that order has to run from short to
  // long times. Chests without a time are left out and don't interrupt the series.
  for (const auto& [id, chest] : world.SlotChests) {
    if (chest.Hours > 0) hours.Values.emplace_back("ChestDefs." + id + ".Hours", chest.Hours);
  }
  hours.Check(checker);
  if (const auto* shop = world.StoreItems.Find("CoinShop")) {
    Series coinsPerGem;
    for (const StoreItem& item : *shop) {
      // Larger packages should give at least as many coins per gem as smaller ones. 1000 coins for
      // 10 gems are 100 per gem, so 12000 for 100 gems, which are 120, can follow. Items without a
      // price in gems are skipped, which also avoids a division by 0.
      if (item.HC > 0)
        coinsPerGem.Values.emplace_back("StoreItems.CoinShop." + item.Name, double(item.Amount) / item.HC);
    }
    coinsPerGem.Check(checker);
  }
  for (const auto& [id, event] : world.LiveOpsEvents) {
    Series points{.MaxRatio = unlimited};
    for (size_t i = 0; i < event.RewardTiers.size(); i++)
      points.Values.emplace_back(fmt::format("LiveOpsEvents.{}.RewardTiers.{}.Points", id, i),
                                 event.RewardTiers[i].Points);
    points.Check(checker);
  }
  std::vector<const MapMission*> path;
  for (const auto& [id, mission] : world.MapMissions) path.push_back(&mission);
  std::ranges::stable_sort(
      path, {}, [](const MapMission* mission) { return std::tuple(mission->League, mission->Tier, mission->Order); });
  // Camps are beside the path and have their own scale of rewards. In a single series, each change
  // between the two could look like a mistake. Missions without gems are left out of both.
  Series gemsOnPath, gemsInCamps;
  for (const MapMission* mission : path) {
    const MissionRewards* rewards = world.SpecialMissionRewards.Find(mission->Id);
    Series& series = mission->IsCamp() ? gemsInCamps : gemsOnPath;
    if (rewards && rewards->OneTimeHC > 0)
      series.Values.emplace_back("SpecialMissionRewards." + mission->Id + ".OneTimeHC", rewards->OneTimeHC);
  }
  gemsOnPath.Check(checker);
  gemsInCamps.Check(checker);
}

void CheckRules(const WorldDocument& world, Checker& checker) {
  Globals settings(world.Settings);
  for (const char* name : positiveSettings) {
    // The default of 1 makes a setting that is absent pass. Only a value that is present and too
    // low is reported.
    float value = settings.GetFloat(name, 1);
    if (value <= 0) checker.ReportProblem("Globals.{}: expected more than 0, found {}", name, value);
  }
  for (const auto& [name, rules] : world.CustomSettings) {
    // The announcement is a fixed text, so a different coefficient would make it wrong. Rules
    // without time phases, or with disabled ones, don't announce anything and are skipped.
    if (rules.TimePhases && rules.TimePhases->Enabled && rules.TimePhases->BoostCoef != 2) {
      checker.ReportProblem(
          "CustomSettings.{}.TimePhases.BoostCoef: expected 2, as battles announce \"x2 Energy\", found {}", name,
          rules.TimePhases->BoostCoef);
    }
  }
}

void CheckAttacks(const WorldDocument& world, Checker& checker) {
  for (const auto& [id, unit] : world.Minions) {
    // AttackSpeedCoef is the time from one attack to the next, so it must be above 0 for units
    // that deal damage. Spells and units without damage, such as some buildings, don't attack in
    // this way.
    if (unit.UnitType != "Spell" && unit.AttackCoef > 0 && unit.AttackSpeedCoef <= 0) {
      checker.ReportProblem("Minions.{}.AttackSpeed: expected more than 0, found {}", id, unit.AttackSpeedCoef);
    }
    const float* attackDuration = world.TimingDb.AttackDurations.Find(id);
    // An attack has to end before the next one starts. If it takes 1.2 s, an interval of 1 s is
    // reported. Units without a known duration can't be checked, and an interval of 0 is left to
    // the test above.
    if (attackDuration && unit.AttackSpeedCoef > 0 && unit.AttackSpeedCoef < *attackDuration)
      checker.ReportProblem("Minions.{}.AttackSpeed: expected {} or more, the duration of the attack, found {}", id,
                            *attackDuration, unit.AttackSpeedCoef);
    if (unit.ProjectileSpeed > 0 && !unit.Ranged)
      checker.ReportProblem("Minions.{}.IsRanged: expected true, as it has a ProjectileSpeed", id);
  }
}

// Checks that each live event has enough missions. SoloGrind events also need a price for skipping each mission.
void CheckEvents(const WorldDocument& world, Checker& checker) {
  for (const auto& [id, event] : world.LiveOpsEvents) {
    // In a SoloGrind event, each point is a step with its own mission. Other events need just one
    // mission.
    size_t steps = event.EventType == "SoloGrind" ? size_t(event.MaxPoints()) : 1;
    const std::vector<EventMission>* missions = world.LiveOpsMissions.Find(id);
    auto checkSteps = [&](const std::string& list, size_t found) {
      // Surplus entries are accepted, because only a missing one would leave a step without a
      // mission or a price.
      if (found < steps)
        checker.ReportProblem("{}: expected one entry for each of {} steps, found {}", list, steps, found);
    };
    checkSteps("LiveOpsEvents." + id + ".MissionIds", event.MissionIds.size());
    checkSteps("LiveOpsMissions." + id, missions ? missions->size() : 0);
    if (event.EventType == "SoloGrind")
      checkSteps("LiveOpsEvents." + id + ".SkippingCosts", event.SkippingCosts.size());
    // The rest of the loop only concerns dungeons that don't take tickets.
    if (event.EventType != "DungeonLoot" || event.TakesTickets()) continue;
    // Treasures are found in random order and can be expensive. Coins or gems would be a disappointing reward.
    for (const LiveOpsEventTier& tier : event.RewardTiers) {
      if (tier.SC + tier.HC > 0)
        checker.ReportProblem("LiveOpsEvents.{}.RewardTiers: paid treasures must not contain coins or gems", id);
    }
  }
}

// The link checks don't notice an empty list, because it contains no ids that could be wrong.
// These tables need at least one entry in each list.
void ReportEmptyLists(const WorldDocument& world, Checker& checker) {
  auto checkLists = [&](const char* table, const auto& lists) {
    for (const auto& [id, list] : lists) {
      if (list.empty()) checker.ReportProblem("{}.{}: the list is empty", table, id);
    }
  };
  checkLists("ChestProgression", world.SlotChestProgression);
  checkLists("ChestChain", world.ChestChain);
  checkLists("CumulativeCosts", world.CumulativeCosts);
}

}  // namespace

// Runs all checks and returns the problems, or an empty list if there are none. Problems in the
// document are returned rather than thrown, so that one run shows as many of them as possible.
std::vector<std::string> CheckWorld(std::string_view text, const TextTables& tables) {
  Json document;
  try {
    document = Json::Parse(text, "world document");
  } catch (JsonError& error) {
    // Without a parsed document there is nothing to examine, so this is the only problem returned.
    return {error.what()};
  }
  Checker checker(document);
  std::vector<JsonError> readErrors;
  ReadOptions options = worldReadOptions;
  // Unknown members are rejected here, so that a misspelled name in the document is reported
  // instead of being ignored.
  options.ShouldRejectUnknown = true;
  // Gives the reader a place to collect errors. The list has to exist until Read has returned.
  options.Problems = &readErrors;
  WorldDocument world;
  try {
    world.Read(document, options);
  } catch (JsonError& error) {
    // An error that is thrown is added to the collected ones. The checks below still run with
    // whatever has been read by then.
    readErrors.push_back(error);
  }
  for (const JsonError& error : readErrors) checker.Problems.push_back(error.what());

  checker.CheckLinks();
  checker.CheckPerks();
  checker.CheckLessons();
  for (const auto& [language, texts] : tables) {
    // Incomplete languages are skipped here, since their missing texts are shown in English.
    if (!IsIncomplete(texts, tables)) checker.CheckTexts(language, texts);
  }
  CheckTranslations(tables, checker);
  CheckQuests(world, checker);
  CheckQuestTexts(world, tables, checker);
  CheckMissionOrder(world, checker);
  CheckLeagues(world, checker);
  CheckBehaviours(world, checker);
  CheckVillains(world, checker);
  CheckCardLevels(world, checker);
  CheckEnemyLevels(world, checker);
  CheckPlayerLevels(world, checker);
  CheckGrowth(world, checker);
  CheckRules(world, checker);
  CheckAttacks(world, checker);
  CheckEvents(world, checker);
  ReportEmptyLists(world, checker);
  // The conversion finds further problems, but requires a document without the problems above.
  if (checker.Problems.empty()) {
    try {
      // Throws at the first problem, so this step adds one message at most.
      world.Convert(/*signature*/ "");
    } catch (Error& error) {
      checker.Problems.push_back(error.what());
    }
  }
  return checker.Problems;
}

}  // namespace App::Db
