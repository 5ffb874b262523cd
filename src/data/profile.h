#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "base/fields.h"
#include "data/cards.h"
#include "data/inbox.h"
#include "data/reward.h"
#include "data/timestamp.h"
#include "data/user_info.h"

namespace App::Db {
struct LiveOpsEvent;
struct SlotChestDefinition;
}  // namespace App::Db

// The player's profile. The server stores it and sends it in sections. Each section is one of the records below, whose
// FIELDS define the JSON format. Don't keep pointers into a section: each reply replaces the sections that it contains.
namespace App::Usr::Data {

// An effect that expires, such as a subscription or the free chest's cooldown.
struct TimedUserEffect {
  std::string EffectType;
  Timestamp<TimeFormat::Date> LastsUntil;
  Timestamp<TimeFormat::Date> StartedAt;
  int Counter = 0;  // For prices that increase with each use: the number of uses.
  FIELDS(Named("effectType", EffectType), Required("lastsUntil", LastsUntil), Required("startedAt", StartedAt),
         Required("counter", Counter))
};

// The profile's "info" section: name, level and so on.
struct PlayerInfo {
  std::string Name;
  std::string Id;  // The public id. The secret one is UserProfile::Key.
  int Level = 0;   // 0 until the server has sent it, then at least 1.
  int CurrentXp = 0;
  bool Vip = false;
  bool VipAutoRenew = false;
  std::string SubscriptionToken;
  std::vector<TimedUserEffect> TimedEffects;
  std::vector<TimedUserEffect> TimedLocks;
  FIELDS(Named("nick", Name), Named("id", Id), Required("level", Level), Required("xp", CurrentXp), Named("isVip", Vip),
         Named("subsAutorenew", VipAutoRenew), Named("subscriptionToken", SubscriptionToken),
         Named("timedEffects", TimedEffects), Named("timedLocks", TimedLocks))
};

struct ChestSlot {
  enum class Status { Locked, Unlocking, Ready };

  int SlotId = 0;
  std::string ChestId;
  Status ChestStatus = Status::Locked;
  Timestamp<> UnlockingFrom;
  Timestamp<> AvailableFrom;
  Timestamp<> ReceivedAt;
  int FromLeague = 0;  // The arena league in which the player won the chest.
  int AdWatchesAvailable = 0;
  FIELDS(Required("slotId", SlotId), Named("chestId", ChestId), Required("status", ChestStatus),
         Required("startTime", UnlockingFrom), Required("readyTime", AvailableFrom),
         Required("receivedTime", ReceivedAt), Named("fromLeague", FromLeague),
         Required("adWatchesAvailable", AdWatchesAvailable))

  // Returns the price in gems, which decreases while the chest is unlocking.
  int PriceToOpenNow(const Db::SlotChestDefinition& chest, int64_t now) const;
};
ENUM_NAMES(ChestSlot::Status, Locked, Unlocking, Ready)

// The profile's "property" section: coins, gems, chests and so on.
struct PlayerProperty {
  int SoftCurrency = 0;                       // Coins.
  int HardCurrency = 0;                       // Gems.
  std::optional<Db::Reward> DoublableReward;  // The latest reward that can still be doubled by watching an ad.
  std::vector<std::string> UnlockedSummonerGear;
  std::vector<ChestSlot> ChestSlots;  // If a reply doesn't contain them, the previous ones are kept.
  std::vector<std::string> Promocodes;
  int ConsumedAds = 0;
  int AdWatchesAvailable = 0;
  FIELDS(Required("soft", SoftCurrency), Required("hard", HardCurrency), Named("doublableReward", DoublableReward),
         Required("unlockedSummonerGear", UnlockedSummonerGear), Named("chestSlots", ChestSlots),
         Required("promoCodes", Promocodes), Required("consumedAds", ConsumedAds),
         Required("adWatchesAvailable", AdWatchesAvailable))
};

// The player's trophies, leagues, clan and donations. Sent alongside the profile's sections, as "matchProfile".
// Timestamps are in server time.
struct MatchProfile {
  Lib::DbDictionary<std::string, int> Trophies;  // By arena, like the leagues.
  Lib::DbDictionary<std::string, int> LeagueIndexes;
  Lib::DbDictionary<std::string, int> HighestLeagueIndexes;
  std::string ClanKey;  // Empty if the player isn't in a clan.
  int64_t NextClanCardRequestTimeStamp = 0;
  int64_t DailyDonationTimestamp = 0;
  Lib::DbDictionary<std::string, int> DailyDonations;  // By rarity.
  FIELDS(Required("trophies", Trophies), Required("leagueIndexes", LeagueIndexes),
         Required("highestLeagueIndexes", HighestLeagueIndexes), Named("clanKey", ClanKey),
         Required("nextRequestDonateTimestamp", NextClanCardRequestTimeStamp),
         Required("dailyDonateTimestamp", DailyDonationTimestamp), Required("donatesDone", DailyDonations))
};

class MissionSet : public std::set<std::string, std::less<>> {
public:
  struct Item {
    std::string MissionId;
    FIELDS(Required("missionId", MissionId))
  };
  bool Add(Item mission);
  std::vector<Item> Items() const;
};

// The profile's "progress" section: what the player has achieved on the map and in battles.
struct Progress {
  int MapLeague = 1;
  int MapRegion = 1;
  int LeaguesFinished = 0;
  MissionSet CompletedMissions;
  int MinionsKilled = 0;
  int PveBattlesWon = 0;
  int PvpBattlesWon = 0;
  FIELDS(Named("mapLeague", MapLeague), Named("mapRegion", MapRegion), Named("leaguesFinished", LeaguesFinished),
         Required("records", CompletedMissions), Required("minionsKilled", MinionsKilled),
         Required("pveMissionsWon", PveBattlesWon), Required("pvpMissionsWon", PvpBattlesWon))

  // Marks all missions of earlier leagues as completed, except camps.
  void UpdateMapProgress(const Db::Data& data);
};

// The profile's "offers" section: the shop's daily card offers.
struct Offers {
  struct CardOfferData {
    std::string PrototypeId;
    int BaseSCCost = 0;
    int BaseHCCost = 0;
    int BaseSCDiscount = 0;
    int BaseHCDiscount = 0;
    int Amount = 0;  // The number of copies in one purchase.
    FIELDS(Named("prototypeId", PrototypeId), Required("baseSC", BaseSCCost), Required("baseHC", BaseHCCost),
           Required("baseSCDiscount", BaseSCDiscount), Required("baseHCDiscount", BaseHCDiscount),
           Required("count", Amount))
  };

  std::vector<CardOfferData> CardOffers;
  std::vector<int> CardOfferPurchases;  // How many times each offer has been bought.
  Timestamp<> RegenerationTimestamp;
  Timestamp<> NextCardOfferRefreshTimestamp;
  FIELDS(Required("cardOffers", CardOffers), Required("cardOfferPurchases", CardOfferPurchases),
         Required("cardOfferRefreshTimestamp", RegenerationTimestamp),
         Required("nextCardOfferRefreshTimestamp", NextCardOfferRefreshTimestamp))

  // Returns the price of `count` purchases. Each purchase costs one base price more than the previous one.
  static int GetPrice(int baseCost, int alreadyBought, int count, int baseDiscount);
  static bool IsFree(const CardOfferData& offer) { return offer.BaseSCCost == 0 && offer.BaseHCCost == 0; }
};

// The shop's card bazaar. Its offers never change.
struct BazzarOffers {
  struct OfferData {
    int OfferType = 0;  // 0 for coins, 1 for gems, 2 for a chest, 3 for a card.
    std::string OfferID;
    int Amount = 0;
    int SCCost = 0;
    int HCCost = 0;
  };

  std::vector<OfferData> Offers = {
      {.OfferType = 0, .Amount = 200},
      {.OfferType = 1, .Amount = 30},
      {.OfferType = 3, .OfferID = "Peasant1", .Amount = 5, .SCCost = 100},
      {.OfferType = 3, .OfferID = "Blacksmith1", .Amount = 5, .HCCost = 10},
  };
  std::vector<int> OfferPurchases = {0, 0, 1, 0};
  int64_t NextRefreshTimestamp = 0;

  static bool IsFree(const OfferData& offer) { return offer.SCCost == 0 && offer.HCCost == 0; }
};

// The start of the day and week that the current quests were chosen for.
struct QuestRenewal {
  Timestamp<> DailyRegenerationTimestamp;
  Timestamp<> WeeklyRegenerationTimestamp;
  FIELDS(Required("Daily", DailyRegenerationTimestamp), Required("Weekly", WeeklyRegenerationTimestamp))
};

// The profile's "questprogress" section: the player's progress in each quest.
struct QuestProgress : QuestRenewal {
  struct ProgressData {
    std::string Id;
    std::vector<int> TaskProgress;  // The progress of each task, in the order of the quest's tasks.
    FIELDS(Named("questId", Id), Required("progress", TaskProgress))
  };

  std::vector<ProgressData> Progress;
  std::vector<std::string> Claimed;
  template <class Visitor>
  void VisitFields(Visitor&& visit) {
    visit("progress", Required("progress", Progress));
    visit("claimed", Required("claimed", Claimed));
    visit("regeneration", Required("regeneration", static_cast<QuestRenewal&>(*this)));
  }

  void RemoveUnknown(const Db::Data& data);  // Removes quests that no longer exist.
};

// The profile's "analyticsdata" section: how often and for how long the player has played. Timestamps are in server
// time.
struct AnalyticsData {
  int64_t LastSessionStartTimestamp = 0;
  int64_t SessionNumber = 0;
  int64_t TotalTimeInGameInPreviousSessions = 0;
  int64_t PvpMatchesPlayed = 0;
  int64_t PveMatchesPlayed = 0;
  int PaymentCount = 0;
  FIELDS(Required("lastSessionStartTimestamp", LastSessionStartTimestamp), Required("sessionNumber", SessionNumber),
         Required("totalTimeInGameInPreviousSessions", TotalTimeInGameInPreviousSessions),
         Required("pvpMatchesPlayed", PvpMatchesPlayed), Required("pveMatchesPlayed", PveMatchesPlayed),
         Required("paymentCount", PaymentCount))

  int64_t TimeInGame(int64_t now) const;  // In milliseconds. `now` is in seconds.
};

// The player's progress in a live event.
struct ActiveLiveOpsEvent {
  enum class Statuses { UNSUPPORTED, WAITING, READY, ONGOING, CLOSING, CLOSED };
  struct Phase {
    Timestamp<> UnlocksAt;
    int PointLimit = 0;
    FIELDS(Required("unlocksAt", UnlocksAt), Required("pointsLimit", PointLimit))
  };

  std::string Id;
  Statuses Status = Statuses::UNSUPPORTED;
  Timestamp<> StartTime;
  Timestamp<> EndTime;
  Timestamp<> GraceEndTime;  // Rewards can be claimed until then.
  int Progress = 0;          // Points, finished missions or opened treasures, depending on the event type.
  // The last claimed tier, or -1 if there is none. In events whose tiers can be claimed in any order, a bit mask of the
  // claimed tiers.
  int RewardTierClaimed = -1;
  int Stamina = 0;
  Timestamp<> LastStaminaTick;
  std::vector<Phase> Phases;  // Sorted by PointLimit.
  FIELDS(Named("id", Id), Named("status", Status), Named("startTime", StartTime), Named("endTime", EndTime),
         Named("graceEndTime", GraceEndTime), Required("points", Progress),
         Required("rewardTierClaimed", RewardTierClaimed), Required("stamina", Stamina),
         Required("lastStaminaTick", LastStaminaTick), Named("phases", Phases))
  void AfterRead(JsonView json);

  int StaminaAt(int64_t now, const Db::LiveOpsEvent& event) const;
  int TierToClaim(const Db::LiveOpsEvent& event) const;  // The next tier that has been reached but not claimed, or -1.
  bool IsTierClaimed(int tier) const;
  size_t NextMission(const Db::LiveOpsEvent& event) const;  // An index into the event's missions.
};
ENUM_NAMES(ActiveLiveOpsEvent::Statuses, UNSUPPORTED, WAITING, READY, ONGOING, CLOSING, CLOSED)

// A temporary advantage, such as double trophies.
struct LiveOpsBooster {
  enum class BoosterTypes {
    UNSUPPORTED,
    ARENA_GOLD,
    TROPHIES,
    SHOP_COOLDOWN,
    CHEST_SLOT_COOLDOWN,
    PREMIUM_ARENA_DROPS
  };

  BoosterTypes BoosterType = BoosterTypes::UNSUPPORTED;
  float BoosterCoef = 0;
  Timestamp<> StartTime;
  Timestamp<> EndTime;
  FIELDS(Required("boosterType", BoosterType), Required("boosterCoef", BoosterCoef), Named("startTime", StartTime),
         Named("endTime", EndTime))
};
ENUM_NAMES(LiveOpsBooster::BoosterTypes, UNSUPPORTED, ARENA_GOLD, TROPHIES, SHOP_COOLDOWN, CHEST_SLOT_COOLDOWN,
           PREMIUM_ARENA_DROPS)

// The profile's "liveopsevents" section: live events and boosters.
struct PlayerEvents {
  std::vector<ActiveLiveOpsEvent> LiveOpsEvents;
  // At most one of each type. If the server sends several, the one that ends first is kept.
  std::vector<LiveOpsBooster> LiveOpsBoosters;
  FIELDS(Named("activeEvents", LiveOpsEvents), Named("assignedBoosters", LiveOpsBoosters))
  void AfterRead(JsonView json);  // Removes surplus boosters, and events with an unknown status.
};

// The profile's "tutorialparts" section: which parts of the tutorial are finished.
struct PlayerTutorial {
  Lib::DbDictionary<std::string, bool> Tutorial;  // True for each finished part of the tutorial.
  FIELDS(Required("tutorialParts", Tutorial))
};

struct UserProfile : PlayerInfo, PlayerProperty, MatchProfile, PlayerEvents, PlayerTutorial {
  std::string Key;  // The secret key that identifies the player to the server. Not in FIELDS: stored separately.
  CustomizationConfig Customization;
  Data::Progress Progress;
  CardTeams Cards;
  // Only set by UpdateTeamAction, which the game doesn't use. Call User::TeamPower() instead. Not in FIELDS: computed
  // from the cards.
  int TeamPower = 0;
  Data::QuestProgress QuestProgress;
  UserInbox Inbox;
  Data::Offers Offers;
  Data::BazzarOffers BazzarOffers;  // Not in FIELDS: never changes.
  Data::AnalyticsData AnalyticsData;

  // All sections, with the names they are sent under.
  template <class Visitor>
  void VisitFields(Visitor&& visit) {
    visit("progress", Progress);
    visit("property", static_cast<PlayerProperty&>(*this));
    visit("units", Cards);
    visit("visual", Customization);
    visit("info", static_cast<PlayerInfo&>(*this));
    visit("questprogress", QuestProgress);
    visit("analyticsdata", AnalyticsData);
    visit("inbox", Inbox);
    visit("offers", Offers);
    visit("liveopsevents", static_cast<PlayerEvents&>(*this));
    visit("tutorialparts", static_cast<PlayerTutorial&>(*this));
    visit("matchProfile", static_cast<MatchProfile&>(*this));
  }
};

}  // namespace App::Usr::Data

template <>
const ValueType& TypeOf<App::Usr::Data::MissionSet>();
template <>
const ValueType& TypeOf<App::Usr::Data::ActiveLiveOpsEvent::Statuses>();
template <>
const ValueType& TypeOf<App::Usr::Data::LiveOpsBooster::BoosterTypes>();
