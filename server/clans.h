#pragma once

#include <span>

#include "net/clan_actions.h"
#include "server/bots.h"
#include "server/request_context.h"

namespace Server {

constexpr int64_t Second = 1000, Week = 7 * Day;

// A clan. Its members are identified by their account keys. Some are bots, so that players who are alone on their
// server have company.
struct ClanState {
  struct ChatMessage {
    std::string Sender;  // Empty for messages from the server.
    int Index = 0;
    int64_t Created = 0;
    std::string Type;
    std::string Name;
    Json Payload;
    bool IsClosed = false;  // True for a card request that no longer accepts cards.
    FIELDS(Sender, Index, Created, Type, Name, Payload, Named("IsSettled", IsClosed))
  };

  // A chat message that a bot will send later.
  struct Remark {
    int64_t At = 0;
    std::string Speaker;
    std::string Text;  // A text key.
    FIELDS(At, Speaker, Text)
  };

  std::string Key;
  std::string Name;
  std::string Icon;
  std::string Description;
  std::string Password;
  std::vector<std::string> Members;
  std::string Leader;
  std::vector<std::string> Banned;
  std::vector<ChatMessage> Chat;
  int64_t LastUpdate = 0;  // When it changes, the game reloads the chat and the clan.
  std::vector<Remark> PendingRemarks;
  int64_t NextBotJoin = 0;  // When the next bot joins. Only used for clans that were founded by a player.
  int64_t LastBotWeek = 0;  // The week in which the trophies of the clan's bots were last raised, in weeks since 1970.

  // The chest that the members fill by winning matches. A new one starts every week, for those who are in the clan at
  // that time.
  int64_t ChestStart = 0;
  // For clans that were founded by a player: the start of their first chest. Players who join the clan while this chest
  // is being filled can help, too.
  int64_t FirstChest = 0;
  Lib::DbDictionary<std::string, int> Victories;
  std::vector<std::string> ChestClaimedBy;

  // The trophies of the clan's players, and the arena season in which each of them last played. This allows the clan to
  // be updated for a new season without reading all accounts.
  Lib::DbDictionary<std::string, int> Trophies;
  Lib::DbDictionary<std::string, int64_t> LastSeasons;  // Empty in clans from older servers.
  FIELDS(Key, Name, Icon, Description, Password, Members, Leader, Banned, Chat, LastUpdate,
         Named("Remarks", PendingRemarks), Named("NextNewcomer", NextBotJoin), Named("GotBetterIn", LastBotWeek),
         ChestStart, FirstChest, Victories, Named("ChestClaimed", ChestClaimedBy), Trophies, LastSeasons)
};

std::optional<ClanState> ReadClan(Store& store, const std::string& key);
void WriteClan(Store& store, ClanState& clan);
// Updates the player's clan with everything that has happened since its last update, and returns it.
ClanState RefreshOwnClan(RequestContext& context);
// Call this after each change that members can see, so that their games load it.
void MarkUpdated(ClanState& clan, int64_t now);
void UpdateOwnTrophies(RequestContext& context, ClanState& clan);
int MemberTrophies(const Account& member);

// Returns the clans that meet a condition, sorted by trophies in descending order. `condition` follows WHERE in an SQL
// query on the table "clans", and can also contain ORDER BY and LIMIT.
std::vector<Net::Api::ClanOverview> FindClans(RequestContext& context, const std::string& condition,
                                              std::initializer_list<std::string_view> values = {});
// Updates the trophies of all clans after the start of a new week. Each call updates only a few clans, until all are up
// to date.
void UpdateNextClans(Store& store, const Db::Data& data, int64_t now);

void AddChatMessage(RequestContext& context, ClanState& clan, const std::string& type, Json payload,
                    const std::string& sender, const std::string& name);
std::string DisplayName(RequestContext& context, const std::string& member);
void AddSystemMessage(RequestContext& context, ClanState& clan, const std::string& name, const char* textId,
                      const std::string& reason = "");
void RemoveMember(RequestContext& context, ClanState& clan, const std::string& member);
// Sends the member a message about the clan. `type` is "admin" (they are now the leader) or "kicked". Replaces an
// earlier message of the same type.
void PostClanNews(Account& member, int64_t now, const ClanState& clan, const char* type,
                  const std::string& reason = "");

// The bots of a clan. Whenever the clan is refreshed for one of its members, they catch up on everything that is due
// (see RefreshOwnClan).
void CreateBotClans(RequestContext& context);
void UpdateBots(RequestContext& context, ClanState& clan);
void RaiseBotTrophies(ClanState& clan, int64_t now);  // Raises the bots' trophies for all weeks since the last call.
int ActivityLevel(const std::string& bot);            // From 0 to 3. Bots with 3 are the most active.
Json MakeTextPayload(const std::string& textId);
void ScheduleRemark(RequestContext& context, ClanState& clan, std::span<const Bots::ChatTopic> topics, int64_t minDelay,
                    int64_t maxDelay, std::string speaker = "");
// Schedules a thank-you message from a bot that has received a card, but only one for several donations in a row. Also
// postpones all bot remarks that are due in the next few seconds.
void ScheduleThanks(RequestContext& context, ClanState& clan, const std::string& speaker);
int64_t ChatVersion(const ClanState& clan, int64_t now);  // Changes as soon as there is something new in the chat.
bool IsBotOnline(const ClanState& clan, const std::string& bot, int64_t now);

// The clan chest. BuildChestEvent describes it for the player's game.
void RefreshChest(RequestContext& context, ClanState& clan);
Net::Api::ClanChestEvent BuildChestEvent(RequestContext& context, const ClanState& clan);
// Returns the chest that the player can open now, or null.
const Db::ClanChestTier* FindClaimableTier(RequestContext& context, const ClanState& clan);
// For players who are leaving the clan: sends the chest to their inbox if they could open it now. The caller has to
// save the clan.
void SendUnclaimedChest(RequestContext& context, ClanState& clan);
void RemoveChestNews(Account& member);  // Removes the message saying that the chest can be opened.
void AddClanVictory(RequestContext& context);

// Members' card requests, and the donations for them. When a request is closed, the donated cards are sent to the inbox
// of the member who requested them.
int ReceivedCards(const ClanState::ChatMessage& request);
void AddDonation(ClanState& clan, ClanState::ChatMessage& request, const std::string& donor, int64_t now);
void CloseCardRequest(RequestContext& context, ClanState::ChatMessage& request);
void CloseOwnRequest(RequestContext& context);

}  // namespace Server
