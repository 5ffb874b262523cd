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

// Nobody who plays by the game's own screens asks for this. "Invalid/" tells the device that its player has changed
// elsewhere, and that it has to start anew.
class InvalidRequest : public Error {
public:
  using Error::Error;
};

// The player was too late, or somebody else was faster. Nothing is done; the answer brings how things stand now, and
// this text (its key) says why.
class OutdatedRequest : public Error {
public:
  using Error::Error;
};

class PlayerCache;

// What stands on posters and in the news, and whoever types it in gets a present, once.
struct PromoCode {
  std::string Code;  // Any letter case will do.
  Db::Reward Reward;
  bool IsExpired = false;
  FIELDS(Required("code", Code), Named("reward", Reward), Named("isOver", IsExpired))
};

// One batch of one player, and what its actions do with them. The game's own formulas decide about prices and levels.
class RequestContext {
public:
  RequestContext(Server::Account& account, const Db::Data& data, Server::Store& store, int64_t now);

  Server::Account& Account;
  Usr::Data::UserProfile& Profile;
  Usr::User User;
  const Db::Data& Data;
  Server::Store& Store;
  int64_t Now;                  // Unix milliseconds.
  std::string StoreKey;         // See Receipt.
  std::string_view Features;    // Those that only some servers have, with commas between them.
  JsonView Packs;               // Offers for those who come back another day.
  std::string OldWorldVersion;  // By which the device still plays; it will start anew. Usually none.
  bool ShouldSendAll = false;   // The device needs the whole profile, not only what this batch has changed.
  JsonView News;                // What is told about each live event, by its key, and the booster that it brings.
  std::span<const PromoCode> Codes;
  std::shared_ptr<Server::PlayerCache> PlayerCache;
  std::mt19937 Random{std::random_device()()};

  // Real-time matches: the address at which one waits for the player. Without an arena it's one among friends.
  std::function<std::string(const std::string& arena)> FindMatch;
  std::function<void()> CancelMatch;

  // A battle begins, and its end is told. Only what was begun a while ago can have been won.
  static constexpr int64_t MinVictoryTime = 5000;
  bool HasTools = false;  // Whoever builds and tests the game fights faster than that, and anywhere.
  void BeginBattle(const std::string& what, const std::string& place = "");  // Where FindOpponent has found somebody.
  bool EndBattle(const std::string& what);

  double CardLevel() const;        // Of the chosen team, on average.
  int Roll(int least, int most);   // Both included.
  void Pay(const Db::Cost& cost);  // Missed when the player can't.
  void GiveReward(const Db::Reward& reward);
  // They may have some of it again for watching an advertisement. Where they have got it decides how much.
  void GiveDoublable(const Db::Reward& reward, const char* place);
  void GiveCard(const std::string& id, int copies);
  void CapLevel(Usr::Data::CardInfo& card);  // A level above the last one that there is waits aside.
  void FillTeams(const std::string& fresh = "");
  // That chests and offers may hold by now.
  std::vector<const Db::UnitDefinition*> AvailableCards() const { return AvailableCards(User); }
  Db::Reward Unpack(std::string_view chestId) { return UnpackFor(Account, chestId); }  // Rolls what lies in a chest.
  Db::Reward UnpackFor(Server::Account& owner, std::string_view chestId);  // By the lands that they have reached.
  Db::Reward Unpack(const Db::QuestDefinition& quest);
  Db::Reward UnpackAndGive(std::string_view chestId);

  const PromoCode* FindCode(std::string_view text) const;
  bool HasUsed(const PromoCode& code) const;

  static constexpr size_t ChestSlots = 4;  // For what was won in the arena.
  int FreeSlot(int wish = 0) const;

  // Something that quests ask for has happened. `about` are the words that a task may be choosy about.
  void Count(Tasks what, int times = 1, std::initializer_list<std::string_view> about = {});
  void Count(Tasks what, int times, const std::function<bool(const std::string& param)>& isMeant);
  void ResetTaskProgress(Tasks what);
  bool IsDone(const Usr::Data::QuestProgress::ProgressData& progress) const;
  void Refresh();  // What time brings: quests, offers, open regions of the map, chests that are ready.

  // Things of the player that last until a time.
  void Lock(const std::string& type, int64_t milliseconds);  // Missed while the last one holds.
  void LockFreeItem(const std::string& type, int64_t milliseconds,
                    int64_t latest = std::numeric_limits<int64_t>::max());
  float Boost(Boosters type) const;                                 // How many times as good it is now: usually 1.
  float CoinBoost(const Usr::Data::ChestSlot& chest) const;         // The same for its coins.
  void PayCumulativeCost(const std::string& type);                  // Each time today it costs more.
  void StartEffect(const std::string& type, int64_t milliseconds);  // Or makes it last longer.
  Usr::Data::TimedUserEffect* FindEffect(std::string_view type);    // None when it is over.
  void OpenAllEvents();                                             // For tests: as if all live events began now.

private:
  std::vector<const Db::UnitDefinition*> AvailableCards(const Usr::User& player) const;
  void MigrateAccount();
  void RepairTimestamps();
  int ReachedProgress(const Db::QuestDefinition::TaskDefinition& task) const;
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

// What each kind of action does. Those without a rule are simply confirmed.
class ActionHandlers {
public:
  ActionHandlers();  // With all of them.

  // The reaction to one action of a batch. One that fails leaves the account as it was.
  Json HandleAction(RequestContext& context, JsonView action) const;

private:
  // A rule is a function that bears its action's name. Without an answer of its own it only takes what is asked.
  template <class Request>
  void On(void (*rule)(RequestContext&, const Request&, typename Request::Response&)) {
    handlers[&Net::ActionTypeOf<Request>()] = [rule](RequestContext& context, const void* ask,
                                                     Net::ActionResponse& answer) {
      rule(context, *static_cast<const Request*>(ask), static_cast<typename Request::Response&>(answer));
    };
  }
  template <class Request>
  void On(void (*rule)(RequestContext&, const Request&)) {
    handlers[&Net::ActionTypeOf<Request>()] = [rule](RequestContext& context, const void* ask, Net::ActionResponse&) {
      rule(context, *static_cast<const Request*>(ask));
    };
  }

  void AddAccountHandlers();
  void AddCardHandlers();
  void AddShopHandlers();
  void AddBattleHandlers();
  void AddEventHandlers();
  void AddClanHandlers();

  std::map<const Net::ActionType*, std::function<void(RequestContext&, const void* ask, Net::ActionResponse& answer)>>
      handlers;
};

}  // namespace Server
