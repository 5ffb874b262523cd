#pragma once

#include <span>

#include "net/clan_actions.h"
#include "server/bots.h"
#include "server/request_context.h"

namespace Server {

constexpr int64_t Second = 1000, Week = 7 * Day;

// A clan. Its members are known by their accounts' keys; some are made up, so that nobody who plays alone is lonely.
struct ClanState {
  struct ChatMessage {
    std::string Sender;  // None for what the server says.
    int Index = 0;
    int64_t Created = 0;
    std::string Type;
    std::string Name;
    Json Payload;
    bool IsClosed = false;  // A request whose cards were handed over.
    FIELDS(Sender, Index, Created, Type, Name, Payload, Named("IsSettled", IsClosed))
  };

  // What a made-up member is about to say.
  struct Remark {
    int64_t At = 0;
    std::string Speaker;
    std::string Text;  // Its key.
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
  int64_t LastUpdate = 0;  // Changes with all that its members can see.
  std::vector<Remark> PendingRemarks;
  int64_t NextBotJoin = 0;  // When a made-up player joins a clan that a real one has founded.
  int64_t LastBotWeek = 0;  // The last week, since 1970, in which its made-up members have won something.

  // The chest that they fill by winning matches. It begins anew every week, with those who are in the clan by then.
  int64_t ChestStart = 0;
  int64_t FirstChest = 0;  // When a player's clan began with it. That one is also for friends who come later.
  Lib::DbDictionary<std::string, int> Victories;
  std::vector<std::string> ChestClaimedBy;

  // What the real members bring to the clan, and the arena season in which each has last played. With these, a new season
  // can be counted without reading their accounts.
  Lib::DbDictionary<std::string, int> Trophies;
  Lib::DbDictionary<std::string, int64_t> LastSeasons;  // Empty in clans from older servers.
  FIELDS(Key, Name, Icon, Description, Password, Members, Leader, Banned, Chat, LastUpdate,
         Named("Remarks", PendingRemarks), Named("NextNewcomer", NextBotJoin), Named("GotBetterIn", LastBotWeek),
         ChestStart, FirstChest, Victories, Named("ChestClaimed", ChestClaimedBy), Trophies, LastSeasons)
};

std::optional<ClanState> ReadClan(Store& store, const std::string& key);
void WriteClan(Store& store, ClanState& clan);
ClanState RefreshOwnClan(RequestContext& context);  // With all that happened meanwhile.
void MarkUpdated(ClanState& clan, int64_t now);     // Whoever looks at it sees the change at once.
void CountOwnTrophies(RequestContext& context, ClanState& clan);
int MemberTrophies(const Account& member);

// Clans as lists show them, the best first. `condition` is what follows WHERE in an SQL query for the table "clans".
std::vector<Net::Api::ClanOverview> FindClans(RequestContext& context, const std::string& condition,
                                              std::initializer_list<std::string_view> values = {});
// Brings the clans in these lists up to date in a new week: a few with each call, until all are.
void RenewClans(Store& store, const Db::Data& data, int64_t now);

void AddChatMessage(RequestContext& context, ClanState& clan, const std::string& type, Json payload,
                    const std::string& sender, const std::string& name);
std::string DisplayName(RequestContext& context, const std::string& member);
void AddSystemMessage(RequestContext& context, ClanState& clan, const std::string& name, const char* textId,
                      const std::string& reason = "");
void Leave(RequestContext& context, ClanState& clan, const std::string& member);
// A letter about the clan: "admin" when they lead it, or "kicked". Who gets it again and again reads it once.
void PostClanNews(Account& member, int64_t now, const ClanState& clan, const char* what,
                  const std::string& reason = "");

// The made-up members live, too. Whoever looks after their clan lets them do what is due.
void CreateBotClans(RequestContext& context);
void UpdateBots(RequestContext& context, ClanState& clan);
void RaiseBotTrophies(ClanState& clan, int64_t now);  // Week by week.
int ActivityLevel(const std::string& madeUp);         // From 0 to 3.
Json MakeTextPayload(const std::string& textId);
void ScheduleRemark(RequestContext& context, ClanState& clan, std::span<const People::ChatTopic> about, int64_t soonest,
                    int64_t latest, std::string speaker = "");
// Once for one gift after the other, when the last one was given. All others are silent until then, too.
void ScheduleThanks(RequestContext& context, ClanState& clan, const std::string& speaker);
int64_t ChatVersion(const ClanState& clan, int64_t now);  // Another one as soon as there is news.
bool IsBotOnline(const ClanState& clan, const std::string& madeUp, int64_t now);

// The chest, and how one member sees it.
void RefreshChest(RequestContext& context, ClanState& clan);
Net::Api::ClanChestEvent BuildChestEvent(RequestContext& context, const ClanState& clan);
const Db::ClanChestTier* FindClaimableTier(RequestContext& context,
                                           const ClanState& clan);  // None when there is none (yet).
// Sends the player the chest that they could open now, because they are about to leave. The caller saves the clan.
void SendWaitingChest(RequestContext& context, ClanState& clan);
void RemoveChestNews(Account& member);  // The letter that it can be opened, once that leads nowhere.
void AddClanVictory(RequestContext& context);

// Cards that one member asked for and others gave. They lie in the inbox once it is over.
int ReceivedCards(const ClanState::ChatMessage& request);
void AddDonation(ClanState& clan, ClanState::ChatMessage& request, const std::string& donor, int64_t now);
void CloseCardRequest(RequestContext& context, ClanState::ChatMessage& request);
void CloseOwnRequest(RequestContext& context);

}  // namespace Server
