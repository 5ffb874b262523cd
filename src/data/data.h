#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/dictionary.h"
#include "data/db_utils.h"
#include "data/mission_records.h"
#include "data/scripted_ai.h"
#include "data/unit_records.h"

namespace App::Db {

// Of records that only some read, the names will do: whoever reads them includes their headers, and a new number there
// compiles nobody else.
class Globals;          // data/globals.h
struct CustomSettings;  // data/custom_settings.h
struct ChestItemList;   // data/chest_records.h, as the next ones.
struct ClanChestTier;
struct ClanDonationDefinition;
struct CumulativeCost;
struct ItemListInfo;
struct LeagueDefinition;
struct LeagueUnlock;
struct SlotChestDefinition;
struct InviteTaskDefinition;  // data/event_records.h
struct LiveOpsEvent;
struct QuestDefinition;
struct StartingGearItem;  // data/shop_records.h
struct StoreItem;
struct StorePackage;
struct SummonerGearDefinition;

// The game database: all that is known about cards, missions, chests, events, prices and rules. It is made once from
// the world document and then only read, so pointers to its records are good for as long as it lives.
class Data {
public:
  Data();
  virtual ~Data();
  Data(const Data&) = delete;
  Data& operator=(const Data&) = delete;

  template <class V>
  using Table = Lib::DbDictionary<std::string, V>;  // By id, in the document's order.

  std::string Version;
  std::vector<std::string> Tokens;  // The document's signature in pieces of two characters.
  const Db::Globals& Globals;
  void SetGlobals(const Db::Globals& globals);
  DBUtils Utils{*this};
  Table<Db::CustomSettings> CustomSettings;

  // Cards and what they can do.
  Table<UnitDefinition> Units;
  UnitStatsProgression UnitStats;
  Table<SpellDefinition> Spells;
  Table<PerkDefinition> Perks;
  Table<Json> PerkConstructs;  // What each perk is made of, for the battle.
  Table<FactionDefinition> Factions;
  Table<std::vector<std::string>> Keywords;  // The units of each keyword; every type of unit is one.
  Table<std::vector<SpeedTextLabel>> SpeedTexts;

  // Missions, their places and their enemies.
  Table<Mission> Missions;
  std::vector<std::vector<ProgressTile>> MapProgress;  // The tiles of each league of the map.
  EnvDb Env;
  AI::ScriptedAIDb AiDb;
  Table<EnemySummonerDefinition> EnemySummoners;
  Lib::DbDictionary<int, LeagueEnergyCoefs> AIEnergyCoefs;  // By league of the map.
  std::vector<KeywordSequence> KeywordSequences;
  std::vector<KeywordPartyTemplate> PartyTemplates;
  Db::RandomDecks RandomDecks;

  // What playing brings.
  std::vector<UserLevelDefinition> UserLevels;                      // From level 1.
  Lib::DbDictionary<int, std::vector<LeagueUnlock>> LeagueUnlocks;  // By league of the map.
  std::vector<Db::MapLeagueRewards> MapLeagueRewards;
  Table<MissionRewards> SpecialMissionRewards;
  Table<MissionRewardOverride> OverrideChests;
  std::vector<PvpMissionReward> PvpMissionRewards;
  Table<std::vector<LeagueDefinition>> Leagues;  // Of each arena, by the trophies at which they start.
  Table<QuestDefinition> Quests;
  Table<InviteTaskDefinition> InviteTasks;
  std::vector<TutorialStep> TutorialFlow;

  // Chests.
  Table<SlotChestDefinition> SlotChests;
  Table<std::vector<std::string>> SlotChestProgression;  // By type, the chest for each league that was reached.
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

  // The tables that come as the world document has them.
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

// Makes the game database from the text of a world document.
class JSONDataFactory {
public:
  std::string Id = DBUtils::GetId();  // The key of the signature.

  // An error names the member that is wrong and where it stands.
  std::unique_ptr<const Data> Create(std::string_view worldDocument) const;
};

}  // namespace App::Db
