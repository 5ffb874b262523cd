#pragma once

#include <set>

#include "server/request_context.h"

namespace Server {

// The name that others see for a player who hasn't chosen one. A text key.
inline constexpr auto DefaultPlayerName = "STR_NEWCOMER";

std::string NewKey();  // Returns a cryptographically secure random key.

Account NewAccount(const Db::Data& data, Store& store, int64_t now);
// Completes all missions before `mission`, for the FirstMission setting and for cheats. Also raises the player's arena
// league if the map requires a higher one for this mission.
void CompleteMissionsBefore(const Db::Data& data, Account& account, std::string_view mission);
std::optional<Account> ReadAccount(Store& store, const std::string& key);
void WriteAccount(Store& store, const Account& account);

// Changes another player's account. They get the changes with their next batch.
void UpdateOtherAccount(Store& store, const std::string& key, const std::function<void(Account&)>& change);

// Sends a message to the player's inbox. They get `reward` after reading it.
void PostToInbox(Account& account, int64_t now, Usr::Data::InboxMessageTypes type, Json payload,
                 const Db::Reward& reward = {});

// What the current game database contains: cards that players can own, and the maximum levels of players and cards.
bool HasCard(const Db::Data& data, std::string_view id);
bool AreCardsKnown(const Db::Data& data, const Db::Reward& reward);  // Returns whether all cards in the reward exist.
int MaxLevel(const Db::Data& data);
int MaxLevel(const Db::Data& data, std::string_view rarity);

// Returns the reward without cards that aren't in the game at the moment. These cards are stored in the account, and
// the player gets them as soon as they are available again.
Db::Reward StashUnknownCards(const Db::Data& data, Account& account, Db::Reward reward);

// Returns the code that lets players recover their account on a new device.
std::string RecoveryToken(const Account& account);

// Returns the key that identifies a player to the viewer. Account keys are secret, because they give access to the
// account. So players see their own account key, but only the public keys of others.
std::string VisibleKey(const Account& viewer, const Account& account);
// Like VisibleKey, but takes an account key. Returns an empty string if there is no such account.
std::string FindVisibleKey(RequestContext& viewer, const std::string& key);
Usr::Data::UserInfo PublicInfo(const RequestContext& viewer, const Account& account);
// Returns a player or a bot. `key` identifies them to the context's player (see VisibleKey).
std::optional<Usr::Data::UserInfo> FindPlayer(RequestContext& context, const std::string& key);

// Generates a bot. The same number, level and trophies always produce the same bot. Its key contains all three.
Usr::Data::UserInfo GenerateBot(const Db::Data& data, unsigned number, int cardLevel, int trophies,
                                std::string_view arena);
// Returns the first number, starting at `number`, whose bot has an unused name. Adds the name to `usedNames`.
unsigned FindUniqueBot(unsigned number, std::set<std::string>& usedNames);
std::string BotKey(unsigned number, int cardLevel, int trophies);
using Usr::Data::IsBot;
int BotTrophies(const std::string& key);
// Returns the key of the same bot with a different number of trophies and a matching card level.
std::string BotKeyWithTrophies(const std::string& key, int trophies);
double UsualCardLevel(int trophies);  // The card level that players with this many trophies usually have.

// Returns up to 50 players who have signed in with the same social network as this player. The server can't ask the
// network who is friends with whom.
std::vector<Usr::Data::UserInfo> FriendsOf(RequestContext& context);

}  // namespace Server
