#pragma once

#include <set>

#include "server/request_context.h"

namespace Server {

inline constexpr auto DefaultPlayerName = "STR_NEWCOMER";  // What others call a player who hasn't said their name.

std::string NewKey();  // That nobody guesses.

// Accounts as they lie in the store, and what players see of each other.
Account NewAccount(const Db::Data& data, Store& store, int64_t now);
// For tests and tools. The player is also as far in the arena as the map wants them to be by then.
void CompleteMissionsBefore(const Db::Data& data, Account& account, std::string_view mission);
std::optional<Account> ReadAccount(Store& store, const std::string& key);
void WriteAccount(Store& store, const Account& account);

// Changes the account of somebody else, who learns of it with their next batch.
void UpdateOtherAccount(Store& store, const std::string& key, const std::function<void(Account&)>& change);

// Puts a message in the player's inbox, maybe with a present that they get when they have read it.
void PostToInbox(Account& account, int64_t now, Usr::Data::InboxMessageTypes type, Json payload,
                 const Db::Reward& present = {});

// What there is in the game by now: cards that players can have, and the highest level of players and of cards.
bool HasCard(const Db::Data& data, std::string_view id);
bool IsKnown(const Db::Data& data, const Db::Reward& reward);  // All of its cards.
int MaxLevel(const Db::Data& data);
int MaxLevel(const Db::Data& data, std::string_view rarity);

// What is left of a reward without cards that have left the game. Those come back to the account together with the
// game.
Db::Reward StashUnknownCards(const Db::Data& data, Account& account, Db::Reward reward);

// By which the player finds back from a new device.
std::string RecoveryToken(const Account& account);

// Nobody is told the key of another, since whoever has it is that player. Their own they may recognise.
std::string VisibleKey(const Account& viewer, const Account& account);
std::string FindVisibleKey(RequestContext& viewer,
                           const std::string& key);  // The same by somebody's own key. Empty for nobody.
Usr::Data::UserInfo PublicInfo(const RequestContext& viewer, const Account& account);
std::optional<Usr::Data::UserInfo> FindPlayer(RequestContext& context,
                                              const std::string& key);  // Also one of the made-up ones.

// How players look in lists. Finding out takes long, so it holds for a minute, or until they do something.
class PlayerCache {
public:
  std::optional<Usr::Data::UserInfo> Find(RequestContext& context, const std::string& key);  // As FindPlayer tells it.
  void Invalidate(const Account& account);

private:
  int64_t since = 0;
  std::map<std::string, std::optional<Usr::Data::UserInfo>> known;
};

// A player who doesn't exist. The same number, level and trophies make the same one, and their key tells all three.
Usr::Data::UserInfo GenerateBot(const Db::Data& data, unsigned number, int cardLevel, int trophies,
                                std::string_view arena);
unsigned FindUniqueBot(unsigned number, std::set<std::string>& taken);  // The next one whose name isn't taken yet.
std::string BotKey(unsigned number, int cardLevel, int trophies);
using Usr::Data::IsBot;
int BotTrophies(const std::string& key);
std::string BotKeyWithTrophies(const std::string& madeUp, int trophies);  // The same one later, with cards to match.
double UsualCardLevel(int trophies);                                      // Of who has won so many in an arena.

// Those who are signed in with the same social network: on a machine of their own, all of them know each other.
std::vector<Usr::Data::UserInfo> FriendsOf(RequestContext& context);

}  // namespace Server
