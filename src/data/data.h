#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "data/ab_db_mapping.h"
#include "data/db_utils.h"
#include "data/mission_records.h"
#include "data/scripted_ai.h"
#include "data/unit_records.h"

namespace App::Db {

// Forward declarations of records that few files use, so that a change to a record only recompiles those files. The
// comments name the headers that define the records.
class Globals;          // data/globals.h
struct CustomSettings;  // data/custom_settings.h
struct ChestItemList;   // data/chest_records.h, like the records below.
struct ClanChestTier;
struct ClanDonationDefinition;
struct CumulativeCost;
struct ItemListInfo;
struct LeagueDefinition;
struct LeagueUnlock;
struct SlotChestDefinition;
struct InviteTaskDefinition;  // data/event_records.h, like the records below.
struct LiveOpsEvent;
struct QuestDefinition;
struct StartingGearItem;  // data/shop_records.h, like the records below.
struct StoreItem;
struct StorePackage;
struct SummonerGearDefinition;

// The game database: everything about cards, missions, chests, events, prices and rules. Created once from the world
// document and read-only afterwards, so pointers to its records stay valid as long as it exists.
class Data {
public:
  Data();
  virtual ~Data();
  Data(const Data&) = delete;
  Data& operator=(const Data&) = delete;

  template <class V>
  using Table = Lib::DbDictionary<std::string, V>;  // Entries by id, in the order of the world document.

  std::string Version;
  // The world document's signature, split into two-character strings. The game uses it as the key to sign battle
  // records. Not in FIELDS: computed from the whole document.
  std::vector<std::string> Tokens;
  const Db::Globals& Globals;
  void SetGlobals(const Db::Globals& globals);
  DBUtils Utils{*this};  // Not in FIELDS: contains no data.
  Table<Db::CustomSettings> CustomSettings;

  // Cards, spells and perks.
  Table<UnitDefinition> Units;     // Not in FIELDS: set by WorldDocument.
  UnitStatsProgression UnitStats;  // Not in FIELDS: set by WorldDocument.
  Table<SpellDefinition> Spells;
  Table<PerkDefinition> Perks;
  Table<Json> PerkConstructs;  // The conditions, targets and actions of each perk, for the simulation and descriptions.
  Table<FactionDefinition> Factions;
  Table<std::vector<std::string>> Keywords;  // The units with each keyword. Each unit type is also a keyword.
  Table<std::vector<SpeedTextLabel>> SpeedTexts;

  // Missions, battlefields and enemies.
  Table<Mission> Missions;                             // Not in FIELDS: set by WorldDocument.
  std::vector<std::vector<ProgressTile>> MapProgress;  // The regions in each map league.
  EnvDb Env;
  AI::ScriptedAIDb AiDb;
  Table<EnemySummonerDefinition> EnemySummoners;
  Lib::DbDictionary<int, LeagueEnergyCoefs> AIEnergyCoefs;  // By map league.
  std::vector<KeywordSequence> KeywordSequences;
  std::vector<KeywordPartyTemplate> PartyTemplates;
  Db::RandomDecks RandomDecks;

  // Progress and rewards.
  std::vector<UserLevelDefinition> UserLevels;                      // The first entry is for level 1.
  Lib::DbDictionary<int, std::vector<LeagueUnlock>> LeagueUnlocks;  // By map league.
  std::vector<Db::MapLeagueRewards> MapLeagueRewards;
  Table<MissionRewards> SpecialMissionRewards;
  Table<MissionRewardOverride> OverrideChests;
  std::vector<PvpMissionReward> PvpMissionRewards;
  // The leagues of each arena, sorted by trophies. Not in FIELDS: set by WorldDocument.
  Table<std::vector<LeagueDefinition>> Leagues;
  Table<QuestDefinition> Quests;
  Table<InviteTaskDefinition> InviteTasks;
  std::vector<TutorialStep> TutorialFlow;

  // Chests.
  Table<SlotChestDefinition> SlotChests;
  // For each chest type, the chest for each arena league. Players get the chest for the highest league that they have
  // ever reached.
  Table<std::vector<std::string>> SlotChestProgression;
  Table<std::vector<std::string>> ChestChain;
  Table<std::vector<ChestItemList>> ChestContent;
  Table<ItemListInfo> ItemListDefs;
  std::vector<ClanChestTier> ClanChestTiers;
  Table<ClanDonationDefinition> ClanDonations;  // By rarity.

  // The shop.
  Table<std::vector<StoreItem>> StoreItems;        // By section.
  Table<std::vector<StorePackage>> StorePackages;  // By platform.
  Table<std::vector<CumulativeCost>> CumulativeCosts;
  std::vector<SummonerGearDefinition> SummonerGear;
  std::vector<StartingGearItem> StartingGear;

  // Live events.
  Table<LiveOpsEvent> LiveOpsEvents;
  Table<std::vector<EventMission>> LiveOpsMissions;

  // These tables are read directly from the world document. WorldDocument completes some of them, such as Keywords.
  FIELDS(Version, Required(CustomSettings), Spells, Perks, PerkConstructs, Factions, Keywords, SpeedTexts, MapProgress,
         Env, Named("Ai", AiDb), EnemySummoners, AIEnergyCoefs, KeywordSequences, PartyTemplates, RandomDecks,
         Required("UserProgression", UserLevels), Required(LeagueUnlocks), MapLeagueRewards, SpecialMissionRewards,
         OverrideChests, PvpMissionRewards, Quests, Named("Invites", InviteTasks), TutorialFlow,
         Named("ChestDefs", SlotChests), Named("ChestProgression", SlotChestProgression), ChestChain, ChestContent,
         ItemListDefs, ClanChestTiers, ClanDonations, StoreItems, StorePackages, CumulativeCosts, SummonerGear,
         StartingGear, LiveOpsEvents, LiveOpsMissions)

private:
  explicit Data(std::unique_ptr<Db::Globals> globals);

  const std::unique_ptr<Db::Globals> globals;
};

// Creates the game database from a world document in JSON format.
class JSONDataFactory {
public:
  std::string Id = DBUtils::GetId();  // The signing key of the world document.

  // Throws an Error if the document is invalid.
  std::unique_ptr<const Data> Create(std::string_view worldDocument, const ABDbMapping& abDbMapping = {}) const;
};

}  // namespace App::Db
