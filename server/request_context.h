#pragma once

#include <functional>
#include <initializer_list>
#include <limits>
#include <map>
#include <memory>
#include <random>

#include "base/date.h"
#include "data/event_records.h"
#include "data/quest_tasks.h"
#include "data/user.h"
#include "net/action.h"
#include "server/account.h"
#include "server/store.h"

namespace Server {

using namespace App;
using Tasks = Db::TaskType;
using Boosters = Usr::Data::LiveOpsBooster::BoosterTypes;

// Thrown for invalid requests, which an unmodified game normally doesn't send. After most of them, the game shows an
// error message and restarts. The error's prefix determines which message is shown:
// - "Invalid/": the player may be playing on another device.
// - "JSON/": it was our mistake. Also shown for all errors other than InvalidRequest, OutdatedRequest and
//   Store::Failure, because they are caused by bugs in the server or mistakes in the game database.
class InvalidRequest : public Error {
public:
  using Error::Error;
};

// Finds the table entry for an ID from a request. Throws an InvalidRequest if there is none.
template <class Value>
const Value& FindRequested(const Lib::DbDictionary<std::string, Value>& table, std::string_view id) {
  if (const Value* found = table.Find(id)) return *found;
  throw InvalidRequest("Invalid/The game database doesn't contain \"" + std::string(id) + "\"");
}

// Thrown if an action isn't possible at the moment, for example because the player was too late. The action has no
// effect. what() is the key of a message that explains the reason to the player. The reply contains this key and the
// current profile.
class OutdatedRequest : public Error {
public:
  using Error::Error;
};

// A promo code, for example on a poster or in the news. Each player can redeem it once for a reward.
struct PromoCode {
  std::string Code;  // Case-insensitive.
  Db::Reward Reward;
  bool IsExpired = false;
  FIELDS(Required("code", Code), Named("reward", Reward), Named("isOver", IsExpired))
};

// Everything that is needed to handle one player's batch. Prices and levels are computed with the same formulas as in
// the game.
class RequestContext {
public:
  RequestContext(Server::Account& account, const Db::Data& data, Server::Store& store, int64_t now);

  Server::Account& Account;
  Usr::Data::UserProfile& Profile;
  Usr::User User;
  const Db::Data& Data;
  Server::Store& Store;
  int64_t Now;                // In Unix milliseconds.
  std::string StoreKey;       // The public key of the store. See Receipt::Read.
  std::string_view Features;  // See Settings::Features.
  JsonView Packs;             // Special offers. Players get them starting on their third day.
  // The version of the game database that the device still uses, if it isn't the current one. The game will restart
  // soon.
  std::string OldWorldVersion;
  int SimulationVersion = 0;   // The game's Battle::SimulationVersion, or 0 if it doesn't send one.
  bool ShouldSendAll = false;  // True if the reply must contain the whole profile, not only what the batch has changed.
  // The messages that announce live events and the end of a season, and the boosters that come with them.
  JsonView News;
  std::span<const PromoCode> Codes;
  std::mt19937 Random{std::random_device()()};

  // For real-time matches. FindMatch returns the address that the game connects to while it waits for an opponent. If
  // `arena` is empty, the opponent is a friend.
  std::function<std::string(const std::string& arena)> FindMatch;
  std::function<void()> CancelMatch;

  // Start and end a battle. EndBattle returns false if the battle was too short for a real victory.
  static constexpr int64_t MinVictoryTime = 5000;
  bool HasTools = false;                // See Settings::Tools. Allows very short battles, for example.
  bool ShouldAcceptAllResults = false;  // See Settings::Replays.
  // Pass the venue that the opponent was generated for, if any.
  void BeginBattle(const std::string& battle, const std::string& venue = "");
  bool EndBattle(const std::string& battle);

  double CardLevel() const;        // The average card level of the current team.
  int Roll(int min, int max);      // Returns a random number from `min` to `max`.
  void Pay(const Db::Cost& cost);  // Throws an OutdatedRequest if the player can't pay.
  void GiveReward(const Db::Reward& reward);
  // Gives a reward that the player can get again by watching an ad: all of it if `source` is "shop", otherwise only the
  // coins.
  void GiveDoublableReward(const Db::Reward& reward, const char* source);
  void GiveCard(const std::string& id, int copies);
  // Limits the card's level to the current maximum. A higher level is stored in the account until the game database
  // supports it.
  void CapLevel(Usr::Data::CardInfo& card);
  void FillTeams(const std::string& newCard = "");
  // The cards that chests and offers can contain at the moment.
  std::vector<const Db::UnitDefinition*> AvailableCards() const { return AvailableCards(User); }
  // Draws the random content of a chest.
  Db::Reward RollReward(std::string_view chestId) { return RollRewardFor(Account, chestId); }
  // Like RollReward, but for another player's account. The content depends on how far `owner` has got on the map.
  Db::Reward RollRewardFor(Server::Account& owner, std::string_view chestId);
  Db::Reward RollReward(const Db::QuestDefinition& quest);
  Db::Reward RollAndGiveReward(std::string_view chestId);

  const PromoCode* FindCode(std::string_view text) const;
  bool HasUsed(const PromoCode& code) const;

  static constexpr size_t ChestSlots = 4;  // For chests from the arena.
  int FindFreeSlot(int preferred = 0) const;

  // Call this when something happens that quests can count. Tasks with a Param only count it if `values` contains the
  // Param.
  void CountForQuests(Tasks type, int times = 1, std::initializer_list<std::string_view> values = {});
  void CountForQuests(Tasks type, int times, const std::function<bool(const std::string& param)>& matches);
  void ResetTaskProgress(Tasks type);
  bool IsDone(const Usr::Data::QuestProgress::ProgressData& progress) const;
  // Updates everything that depends on the time or the player's progress, such as quests, offers, chests and map
  // regions.
  void Refresh();

  // Locks and effects that end at a certain time. Lock prevents the player from repeating something too early, such as
  // taking the same free item: it throws an OutdatedRequest if the last lock of this type hasn't ended yet.
  void Lock(const std::string& type, int64_t milliseconds);
  void LockFreeItem(const std::string& type, int64_t milliseconds,
                    int64_t maxEnd = std::numeric_limits<int64_t>::max());
  float Boost(Boosters type) const;                          // The factor of an active booster, or 1 without one.
  float CoinBoost(const Usr::Data::ChestSlot& chest) const;  // The factor for the coins in this chest.
  void PayCumulativeCost(const std::string& type);           // The price can rise with each use. Reset daily.
  void StartEffect(const std::string& type, int64_t milliseconds);  // Extends the effect if it is already active.
  Usr::Data::TimedUserEffect* FindEffect(std::string_view type);    // Null if it isn't active.
  void OpenAllEvents();                                             // For tests: starts all live events now.

private:
  std::vector<const Db::UnitDefinition*> AvailableCards(const Usr::User& player) const;
  void MigrateAccount();
  void MigrateCards();
  void MigrateChests();
  void MigrateRewards();
  void MigrateLeagues();
  void RepairTimestamps();
  int ReachedProgress(const Db::QuestDefinition::TaskDefinition& task) const;
  void StartQuest(const Db::QuestDefinition& quest);
  bool IsQuestOpen(const Db::QuestDefinition& quest) const;
  void ReplaceDailyQuests();
  void RefreshQuests();
  bool IsExpired(const Usr::Data::TimedUserEffect& effect) const;
  void RenewSubscription();
  void PostPack();
  void RefreshOffers();
  void RefreshMap();
  void RefreshEvents();
  void PostNews(const std::string& eventId, int64_t until);
  void RefreshSeason();
  void RefreshClan();
};

// The action handlers, by type. Actions without a handler have no effect.
class ActionHandlers {
public:
  ActionHandlers();  // Registers all handlers.

  // Handles one action of a batch and returns the response to it. If the action fails, the account doesn't change.
  Json HandleAction(RequestContext& context, JsonView action) const;

private:
  // Registers an action handler, which is a function with the same name as the action. If the response is always empty,
  // the handler has no third parameter.
  template <class Request>
  void On(void (*handler)(RequestContext&, const Request&, typename Request::Response&)) {
    handlers[&Net::ActionTypeOf<Request>()] = [handler](RequestContext& context, const void* request,
                                                        Net::ActionResponse& response) {
      handler(context, *static_cast<const Request*>(request), static_cast<typename Request::Response&>(response));
    };
  }
  template <class Request>
  void On(void (*handler)(RequestContext&, const Request&)) {
    handlers[&Net::ActionTypeOf<Request>()] = [handler](RequestContext& context, const void* request,
                                                        Net::ActionResponse&) {
      handler(context, *static_cast<const Request*>(request));
    };
  }

  void AddAccountHandlers();
  void AddCardHandlers();
  void AddShopHandlers();
  void AddBattleHandlers();
  void AddEventHandlers();
  void AddClanHandlers();

  std::map<const Net::ActionType*,
           std::function<void(RequestContext&, const void* request, Net::ActionResponse& response)>>
      handlers;
};

}  // namespace Server
