#include "server/clans.h"

#include <algorithm>

#include "data/globals.h"
#include "data/player_text.h"
#include "server/players.h"
#include "server/trophies.h"

// Stores clans, updates them, and manages their chat and card requests.
namespace Server {

namespace {

constexpr size_t MaxChatMessages = 100;

// Corrects timestamps that are far in the future because the server's clock was ahead, and closes requests for cards
// that no longer exist.
void RepairClan(RequestContext& context, ClanState& clan) {
  std::erase_if(clan.PendingRemarks, [&](const auto& remark) { return remark.At > context.Now + Hour; });
  clan.NextBotJoin = std::min(clan.NextBotJoin, context.Now + Day);
  std::erase_if(clan.Chat, [&](ClanState::ChatMessage& message) {
    message.Created = std::min(message.Created, context.Now);
    if (message.Type == "plain_text" && IsBot(message.Sender)) {
      // Older servers stored only "text" or "textId".
      JsonView text = message.Payload["text"], textId = message.Payload["textId"];
      message.Payload = MakeTextPayload(text.IsAbsent() ? textId.Text() : text.Text());
    }
    bool isObsolete = message.Type == "card_request" && !HasCard(context.Data, message.Payload["cardRequested"].Text());
    if (isObsolete) CloseCardRequest(context, message);
    return isObsolete;
  });
}

// Updates the trophies of the clan's players for a new season. Players who last played in the previous season lose some
// trophies. Those who have been away longer count as having none. Returns how many accounts had to be read.
int UpdatePlayerTrophies(Store& store, const Db::Data& data, ClanState& clan, int64_t now) {
  int accountsRead = 0;
  // LastBotWeek is the week of the clan's last update. Call RaiseBotTrophies after this function, because it changes
  // LastBotWeek.
  bool isNewSeason = clan.LastBotWeek * Week / Season < now / Season;
  for (const std::string& member : clan.Members) {
    if (IsBot(member)) continue;
    if (!clan.LastSeasons.Contains(member)) {
      accountsRead++;
      auto account = ReadAccount(store, member);
      if (!account) continue;
      clan.Trophies.Set(member, MemberTrophies(*account));
      clan.LastSeasons.Set(member, account->LastSeason);
    } else if (!isNewSeason) {
      continue;  // Already up to date. Only accounts that were just read can have trophies from an earlier season.
    }
    int& trophies = clan.Trophies.GetOrAdd(member);
    int64_t missedSeasons = now / Season - clan.LastSeasons[member];
    if (missedSeasons == 1) trophies -= TrophiesToConvert(data, Db::Globals::FIRST_ARENA, trophies);
    if (missedSeasons > 1) trophies = 0;
  }
  return accountsRead;
}

constexpr auto ClanRecord = "clan", OverviewRecord = "clan overview";  // Kinds of records.

}  // namespace

std::optional<ClanState> ReadClan(Store& store, const std::string& key) {
  auto clan = store.ReadAs<ClanState>(ClanRecord, key);
  // If the clan's record is damaged, also delete its overview, so that searches no longer find the clan.
  if (!clan && store.Read(OverviewRecord, key)) store.Delete(OverviewRecord, key);
  // Older servers accepted passwords that contain only spaces. Such clans count as having no password.
  if (clan) clan->Password = Usr::PlayerText::Trim(clan->Password);
  return clan;
}

int MemberTrophies(const Account& member) {
  const int* trophies = member.Profile.Trophies.Find(Db::Globals::FIRST_ARENA);
  return trophies ? *trophies : 0;
}

void WriteClan(Store& store, ClanState& clan) {
  Net::Api::ClanOverview overview{.Key = clan.Key,
                                  .Icon = clan.Icon,
                                  .Name = clan.Name,
                                  .MemberCount = int(clan.Members.size()),
                                  .UsePassword = !clan.Password.empty()};
  for (const std::string& member : clan.Members) {
    if (!IsBot(member) && !clan.Trophies.Contains(member)) {
      auto account = ReadAccount(store, member);
      clan.Trophies.Set(member, account ? MemberTrophies(*account) : 0);
    }
    overview.Trophies += IsBot(member) ? BotTrophies(member) : clan.Trophies[member];
  }
  store.Write(ClanRecord, clan.Key, WriteRecord(clan).Write());
  store.Write(OverviewRecord, clan.Key, WriteRecord(overview).Write());
}

// The state that is stored when all clans are up to date for this week.
static std::string UpToDateState(int64_t now) { return "counted in week " + std::to_string(now / Week); }

std::vector<Net::Api::ClanOverview> FindClans(RequestContext& context, const std::string& condition,
                                              std::initializer_list<std::string_view> values) {
  if (!context.Store.Read("clans", "founded")) {
    CreateBotClans(context);
    context.Store.Write("clans", "founded", UpToDateState(context.Now));
  }
  std::vector<Net::Api::ClanOverview> clans;
  // The table "clans" only contains the columns that searches need. The complete overviews are in "things".
  std::string sql = "SELECT text FROM things WHERE kind = 'clan overview' AND key IN (SELECT key FROM clans WHERE " +
                    condition + ") ORDER BY key";
  for (const Store::Row& row : context.Store.Query(sql, values))
    clans.push_back(ReadRecord<Net::Api::ClanOverview>(Json::Parse(row[0], OverviewRecord)));
  std::ranges::stable_sort(clans, std::greater(), &Net::Api::ClanOverview::Trophies);
  return clans;
}

void UpdateNextClans(Store& store, const Db::Data& data, int64_t now) {
  constexpr int maxReads = 30;  // The number of clans and accounts to read in one call, which takes about 10 ms.
  // The record "founded" is created together with the first clans. It contains the week of the last update. While some
  // clans are still waiting for that update, it also contains the key of the last clan that was updated.
  const std::string finished = UpToDateState(now), unfinished = finished + " up to ";
  std::optional<std::string> state = store.Read("clans", "founded");
  if (!state || state == finished) return;
  std::string lastKey;
  if (state->starts_with(unfinished)) lastKey = state->substr(unfinished.size());
  Store::Transaction transaction(store);
  for (int reads = 0; reads < maxReads;) {
    lastKey = store.Query("SELECT min(key) FROM things WHERE kind = 'clan' AND key > ?", {lastKey})[0][0];
    if (lastKey.empty()) break;
    auto clan = ReadClan(store, lastKey);
    reads++;
    if (!clan) continue;
    reads += UpdatePlayerTrophies(store, data, *clan, now);
    RaiseBotTrophies(*clan, now);
    WriteClan(store, *clan);
  }
  store.Write("clans", "founded", lastKey.empty() ? finished : unfinished + lastKey);
  transaction.Commit();
}

std::string DisplayName(RequestContext& context, const std::string& member) {
  auto player = FindPlayer(context, FindVisibleKey(context, member));
  return player ? player->Name : "";
}

// Brings the player's clan up to date: its trophies, its chest, and what its bots have done in the meantime.
ClanState RefreshOwnClan(RequestContext& context) {
  auto clan = ReadClan(context.Store, context.Profile.ClanKey);
  if (!clan) throw OutdatedRequest("STR_MISSED_CLAN");
  RepairClan(context, *clan);
  UpdatePlayerTrophies(context.Store, context.Data, *clan, context.Now);
  RaiseBotTrophies(*clan, context.Now);
  RefreshChest(context, *clan);
  UpdateBots(context, *clan);
  // If the player's trophies have changed, the other members' games have to reload the clan.
  const int* trophies = clan->Trophies.Find(context.Account.Key);
  if (!trophies || *trophies != MemberTrophies(context.Account)) MarkUpdated(*clan, context.Now);
  UpdateOwnTrophies(context, *clan);
  WriteClan(context.Store, *clan);
  return *clan;
}

void UpdateOwnTrophies(RequestContext& context, ClanState& clan) {
  clan.Trophies.Set(context.Account.Key, MemberTrophies(context.Account));
  clan.LastSeasons.Set(context.Account.Key, context.Now / Season);
}

void MarkUpdated(ClanState& clan, int64_t now) { clan.LastUpdate = std::max(clan.LastUpdate + 1, now); }

void AddChatMessage(RequestContext& context, ClanState& clan, const std::string& type, Json payload,
                    const std::string& sender, const std::string& name) {
  int index = clan.Chat.empty() ? 1 : clan.Chat.back().Index + 1;
  clan.Chat.push_back({sender, index, context.Now, type, name, std::move(payload)});
  if (clan.Chat.size() > MaxChatMessages) {
    // Keep players' open card requests, even if other members write a lot.
    auto isOpenRequest = [](const ClanState::ChatMessage& message) {
      return message.Type == "card_request" && !message.IsClosed && !IsBot(message.Sender);
    };
    auto removed = std::ranges::find_if_not(clan.Chat, isOpenRequest);
    if (removed == clan.Chat.end()) removed = clan.Chat.begin();
    CloseCardRequest(context, *removed);
    clan.Chat.erase(removed);
  }
  MarkUpdated(clan, context.Now);
}

// Adds a message from the server to the chat. It is sent as a text key, which the game translates.
void AddSystemMessage(RequestContext& context, ClanState& clan, const std::string& name, const char* textId,
                      const std::string& reason) {
  Json params = Json::Object({{"name", name}});
  if (!reason.empty()) params.Set("reason", reason);
  AddChatMessage(context, clan, "localized_message", Json::Object({{"textId", textId}, {"params", std::move(params)}}),
                 "", name);
}

static void RemoveClanNews(Account& member, const ClanState& clan, std::string_view type) {
  std::erase_if(member.Profile.Inbox.Messages, [&](const auto& message) {
    const auto* news = dynamic_cast<const Usr::Data::ClanMessage*>(message.second.get());
    return news && news->ClanMsgType == type && news->ClanName == clan.Name;
  });
}

void PostClanNews(Account& member, int64_t now, const ClanState& clan, const char* type, const std::string& reason) {
  RemoveClanNews(member, clan, type);
  Json news = Json::Object({{"clanMsgType", type}, {"clanName", clan.Name}, {"clanIcon", clan.Icon}});
  if (!reason.empty()) news.Set("kickReason", reason);
  PostToInbox(member, now, Usr::Data::InboxMessageTypes::ClanMessage, std::move(news));
}

void RemoveMember(RequestContext& context, ClanState& clan, const std::string& member) {
  for (ClanState::ChatMessage& message : clan.Chat) {
    if (message.Sender == member) CloseCardRequest(context, message);
  }
  std::erase_if(clan.PendingRemarks, [&](const auto& remark) { return remark.Speaker == member; });
  std::erase(clan.Members, member);
  clan.Trophies.Remove(member);
  clan.LastSeasons.Remove(member);
  // Removes messages that no longer matter, such as an unread one saying that the player leads the clan.
  auto removeNews = [&](Account& account) {
    RemoveChestNews(account);
    RemoveClanNews(account, clan, "admin");
  };
  if (member == context.Account.Key) removeNews(context.Account);
  else UpdateOtherAccount(context.Store, member, removeNews);
  if (clan.Members.empty()) {
    context.Store.Delete(ClanRecord, clan.Key);
    context.Store.Delete(OverviewRecord, clan.Key);
    return;
  }
  if (clan.Leader == member) {
    auto nextLeader = std::ranges::find_if_not(clan.Members, IsBot);
    clan.Leader = nextLeader == clan.Members.end() ? clan.Members.front() : *nextLeader;
    UpdateOtherAccount(context.Store, clan.Leader,
                       [&](Account& leader) { PostClanNews(leader, context.Now, clan, "admin"); });
  }
  WriteClan(context.Store, clan);
}

int ReceivedCards(const ClanState::ChatMessage& request) {
  int received = 0;
  for (auto [donor, count] : request.Payload["receivedBy"]) received += count.Int();
  return received;
}

void AddDonation(ClanState& clan, ClanState::ChatMessage& request, const std::string& donor, int64_t now) {
  Json receivedBy(request.Payload["receivedBy"]);
  int previousCount = receivedBy[donor].IsNull() ? 0 : receivedBy[donor].Int();
  receivedBy.Set(donor, previousCount + 1);
  request.Payload.Set("receivedBy", std::move(receivedBy));
  MarkUpdated(clan, now);
}

// Closes a card request, and sends the donated cards to the member who requested them.
void CloseCardRequest(RequestContext& context, ClanState::ChatMessage& request) {
  if (request.Type != "card_request") return;
  bool wasClosed = std::exchange(request.IsClosed, true);
  if (wasClosed || IsBot(request.Sender)) return;
  int receivedCount = ReceivedCards(request);
  Json donators = Json::Object();
  for (auto [donor, count] : request.Payload["receivedBy"]) {
    std::string name = DisplayName(context, std::string(donor));
    // Add a space if another donor has the same name, so that each one has an entry.
    while (!donators[name].IsAbsent()) name += ' ';
    donators.Set(name, Json(count));
  }
  auto sendCards = [&](Account& account) {
    account.HasRequestedCards = false;
    if (receivedCount == 0) return;
    Db::Reward cards;
    cards.Units.Set(request.Payload["cardRequested"].Text(), receivedCount);
    cards = StashUnknownCards(context.Data, account, cards);
    if (!cards.HasReward()) return;
    PostToInbox(account, context.Now, Usr::Data::InboxMessageTypes::ClanDonationMessage,
                Json::Object({{"donators", donators}, {"received", receivedCount}}), cards);
  };
  if (request.Sender == context.Account.Key) sendCards(context.Account);
  else UpdateOtherAccount(context.Store, request.Sender, sendCards);
}

// Closes the player's last card request as soon as they can send the next one.
void CloseOwnRequest(RequestContext& context) {
  if (!context.Account.HasRequestedCards || context.Profile.NextClanCardRequestTimeStamp > context.Now) return;
  context.Account.HasRequestedCards = false;
  if (context.Profile.ClanKey.empty()) return;
  ClanState clan = RefreshOwnClan(context);
  for (ClanState::ChatMessage& message : clan.Chat) {
    if (message.Sender == context.Account.Key) CloseCardRequest(context, message);
  }
  MarkUpdated(clan, context.Now);  // Shows the other members that they can no longer donate.
  WriteClan(context.Store, clan);
}

}  // namespace Server
