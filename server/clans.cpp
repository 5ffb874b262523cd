#include "server/clans.h"

#include <algorithm>

#include "data/globals.h"
#include "data/writing.h"
#include "server/players.h"
#include "server/trophies.h"

// Clans as they lie in the store, what their members read, and the cards that one asks for and others give.
namespace Server {

namespace {

constexpr size_t ChatLength = 100;

// A clock that ran ahead once has left times behind that are far away, and an update may have taken a card.
void CatchUp(Turn& turn, ClanState& clan) {
  std::erase_if(clan.Remarks, [&](const auto& remark) { return remark.At > turn.Now + Hour; });
  clan.NextNewcomer = std::min(clan.NextNewcomer, turn.Now + Day);
  std::erase_if(clan.Chat, [&](ClanState::Line& line) {
    line.Created = std::min(line.Created, turn.Now);
    if (line.Type == "plain_text" && IsMadeUp(line.Sender))  // They once spoke in only one of both ways.
      line.Payload = Spoken(line.Payload[line.Payload["text"].IsAbsent() ? "textId" : "text"].Text());
    bool isGone = line.Type == "card_request" && !HasCard(turn.Data, line.Payload["cardRequested"].Text());
    if (isGone) SettleRequest(turn, line);
    return isGone;
  });
}

// A new season takes trophies from all, and who hasn't played in the last one brings none to the clan. Returns how many
// accounts had to be read for that.
int MeetNewSeason(Store& store, const Db::Data& data, ClanState& clan, int64_t now) {
  int accountsRead = 0;
  bool isNew = clan.GotBetterIn * Week / Season < now / Season;
  for (const std::string& member : clan.Members) {
    if (IsMadeUp(member)) continue;
    if (!clan.LastSeasons.Contains(member)) {
      accountsRead++;
      auto account = ReadAccount(store, member);
      if (!account) continue;
      clan.Trophies.Set(member, ClanTrophies(*account));
      clan.LastSeasons.Set(member, account->Season);
    } else if (!isNew) {
      continue;
    }
    int& trophies = clan.Trophies.Make(member);
    int64_t missed = now / Season - clan.LastSeasons[member];
    if (missed == 1) trophies -= PaidAtSeasonsEnd(data, Db::Globals::FIRST_ARENA, trophies);
    if (missed > 1) trophies = 0;
  }
  return accountsRead;
}

constexpr auto Clan = "clan", Overview = "clan overview";  // Kinds of records.

}  // namespace

std::optional<ClanState> ReadClan(Store& store, const std::string& key) {
  auto clan = store.ReadAs<ClanState>(Clan, key);
  if (!clan && store.Read(Overview, key)) store.Delete(Overview, key);
  if (clan) clan->Password = Usr::Writing::WithoutOuterBlanks(clan->Password);  // One of blanks once showed a lock.
  return clan;
}

int ClanTrophies(const Account& member) {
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
    if (!IsMadeUp(member) && !clan.Trophies.Contains(member)) {
      auto account = ReadAccount(store, member);
      clan.Trophies.Set(member, account ? ClanTrophies(*account) : 0);
    }
    overview.Trophies += IsMadeUp(member) ? MadeUpTrophies(member) : clan.Trophies[member];
  }
  store.Write(Clan, clan.Key, WriteRecord(clan).Write());
  store.Write(Overview, clan.Key, WriteRecord(overview).Write());
}

static std::string CountedIn(int64_t now) { return "counted in week " + std::to_string(now / Week); }

std::vector<Net::Api::ClanOverview> FindClans(Turn& turn, const std::string& condition,
                                              std::initializer_list<std::string_view> values) {
  if (!turn.Store.Read("clans", "founded")) {
    FoundFirstClans(turn);
    turn.Store.Write("clans", "founded", CountedIn(turn.Now));
  }
  std::vector<Net::Api::ClanOverview> clans;
  std::string sql = "SELECT text FROM things WHERE kind = 'clan overview' AND key IN (SELECT key FROM clans WHERE " +
                    condition + ") ORDER BY key";
  for (const Store::Row& row : turn.Store.Query(sql, values))
    clans.push_back(ReadRecord<Net::Api::ClanOverview>(Json::Parse(row[0], Overview)));
  std::ranges::stable_sort(clans, std::greater(), &Net::Api::ClanOverview::Trophies);
  return clans;
}

void RenewClans(Store& store, const Db::Data& data, int64_t now) {
  constexpr int most = 30;  // Clans and accounts, which take about 10 ms.
  const std::string done = CountedIn(now), begun = done + " up to ";
  std::optional<std::string> state = store.Read("clans", "founded");
  if (!state || state == done) return;
  std::string last = state->starts_with(begun) ? state->substr(begun.size()) : "";
  Store::Change change(store);
  for (int effort = 0; effort < most; effort++) {
    auto next = store.Query("SELECT min(key) FROM things WHERE kind = 'clan' AND key > ?", {last});
    last = next[0][0];
    if (last.empty()) break;
    auto clan = ReadClan(store, last);
    if (!clan) continue;
    effort += MeetNewSeason(store, data, *clan, now);
    LetNeighboursGetBetter(*clan, now);
    WriteClan(store, *clan);
  }
  store.Write("clans", "founded", last.empty() ? done : begun + last);
  change.Keep();
}

std::string ShownName(Turn& turn, const std::string& member) {
  if (IsMadeUp(member)) return FindPlayer(turn, member)->Name;
  auto account = ReadAccount(turn.Store, member);
  return account ? PublicInfo(turn, *account).Name : "";
}

ClanState OwnClan(Turn& turn) {
  auto clan = ReadClan(turn.Store, turn.Profile.ClanKey);
  if (!clan) throw Missed("STR_MISSED_CLAN");
  CatchUp(turn, *clan);
  MeetNewSeason(turn.Store, turn.Data, *clan, turn.Now);
  LetNeighboursGetBetter(*clan, turn.Now);
  RenewChest(turn, *clan);
  LetNeighboursLive(turn, *clan);
  const int* trophies = clan->Trophies.Find(turn.Account.Key);
  if (!trophies || *trophies != ClanTrophies(turn.Account)) Freshen(*clan, turn.Now);
  CountOwnTrophies(turn, *clan);
  WriteClan(turn.Store, *clan);
  return *clan;
}

void CountOwnTrophies(Turn& turn, ClanState& clan) {
  clan.Trophies.Set(turn.Account.Key, ClanTrophies(turn.Account));
  clan.LastSeasons.Set(turn.Account.Key, turn.Now / Season);
}

void Freshen(ClanState& clan, int64_t now) { clan.LastUpdate = std::max(clan.LastUpdate + 1, now); }

void Say(Turn& turn, ClanState& clan, const std::string& type, Json payload, const std::string& sender,
         const std::string& name) {
  int index = clan.Chat.empty() ? 1 : clan.Chat.back().Index + 1;
  clan.Chat.push_back({sender, index, turn.Now, type, name, std::move(payload)});
  if (clan.Chat.size() > ChatLength) {
    auto isWaiting = [](const ClanState::Line& line) {  // Nobody loses their request because others talk.
      return line.Type == "card_request" && !line.IsSettled && !IsMadeUp(line.Sender);
    };
    auto oldest = std::ranges::find_if_not(clan.Chat, isWaiting);
    if (oldest == clan.Chat.end()) oldest = clan.Chat.begin();
    SettleRequest(turn, *oldest);
    clan.Chat.erase(oldest);
  }
  Freshen(clan, turn.Now);
}

// Whoever reads it does so in their own language.
void AnnounceNewsOf(Turn& turn, ClanState& clan, const std::string& name, const char* textId,
                    const std::string& reason) {
  Json params = Json::Object({{"name", name}});
  if (!reason.empty()) params.Set("reason", reason);
  Say(turn, clan, "localized_message", Json::Object({{"textId", textId}, {"params", std::move(params)}}), "", name);
}

static void ForgetClanNews(Account& member, const ClanState& clan, std::string_view what) {
  std::erase_if(member.Profile.Inbox.Messages, [&](const auto& letter) {
    const auto* news = dynamic_cast<const Usr::Data::ClanMessage*>(letter.second.get());
    return news && news->ClanMsgType == what && news->ClanName == clan.Name;
  });
}

void PostClanNews(Account& member, int64_t now, const ClanState& clan, const char* what, const std::string& reason) {
  ForgetClanNews(member, clan, what);
  Json news = Json::Object({{"clanMsgType", what}, {"clanName", clan.Name}, {"clanIcon", clan.Icon}});
  if (!reason.empty()) news.Set("kickReason", reason);
  Post(member, now, Usr::Data::InboxMessageTypes::ClanMessage, std::move(news));
}

void Leave(Turn& turn, ClanState& clan, const std::string& member) {
  for (ClanState::Line& line : clan.Chat) {
    if (line.Sender == member) SettleRequest(turn, line);
  }
  std::erase_if(clan.Remarks, [&](const auto& remark) { return remark.Speaker == member; });
  std::erase(clan.Members, member);
  clan.Trophies.Remove(member);
  clan.LastSeasons.Remove(member);
  auto forget = [&](Account& account) {  // They no longer lead it, if they haven't even heard of that.
    ForgetChestNews(account);
    ForgetClanNews(account, clan, "admin");
  };
  if (member == turn.Account.Key) forget(turn.Account);
  else ChangeOther(turn.Store, member, forget);
  if (clan.Members.empty()) {
    turn.Store.Delete(Clan, clan.Key);
    turn.Store.Delete(Overview, clan.Key);
    return;
  }
  if (clan.Leader == member) {
    auto real = std::ranges::find_if_not(clan.Members, IsMadeUp);
    clan.Leader = real == clan.Members.end() ? clan.Members.front() : *real;
    ChangeOther(turn.Store, clan.Leader, [&](Account& leader) { PostClanNews(leader, turn.Now, clan, "admin"); });
  }
  WriteClan(turn.Store, clan);
}

int ReceivedCards(const ClanState::Line& request) {
  int received = 0;
  for (auto [donor, count] : request.Payload["receivedBy"]) received += count.Int();
  return received;
}

void GiveToRequest(ClanState& clan, ClanState::Line& request, const std::string& donor, int64_t now) {
  Json receivedBy(request.Payload["receivedBy"]);
  receivedBy.Set(donor, (receivedBy[donor].IsNull() ? 0 : receivedBy[donor].Int()) + 1);
  request.Payload.Set("receivedBy", std::move(receivedBy));
  Freshen(clan, now);
}

void SettleRequest(Turn& turn, ClanState::Line& request) {
  if (request.Type != "card_request" || std::exchange(request.IsSettled, true) || IsMadeUp(request.Sender)) return;
  int received = ReceivedCards(request);
  Json donators = Json::Object();
  for (auto [donor, count] : request.Payload["receivedBy"]) {
    std::string name = ShownName(turn, std::string(donor));
    while (!donators[name].IsAbsent()) name += ' ';  // A second Anna has a line of her own.
    donators.Set(name, Json(count));
  }
  auto tell = [&](Account& account) {
    account.HasRequestedCards = false;
    if (received == 0) return;
    Db::Reward cards;
    cards.Units.Set(request.Payload["cardRequested"].Text(), received);
    cards = SetUnknownAside(turn.Data, account, cards);
    if (!cards.HasReward()) return;
    Post(account, turn.Now, Usr::Data::InboxMessageTypes::ClanDonationMessage,
         Json::Object({{"donators", donators}, {"received", received}}), cards);
  };
  if (request.Sender == turn.Account.Key) tell(turn.Account);
  else ChangeOther(turn.Store, request.Sender, tell);
}

void SettleOwnRequest(Turn& turn) {
  if (!turn.Account.HasRequestedCards || turn.Profile.NextClanCardRequestTimeStamp > turn.Now) return;
  turn.Account.HasRequestedCards = false;
  if (turn.Profile.ClanKey.empty()) return;
  ClanState clan = OwnClan(turn);
  for (ClanState::Line& line : clan.Chat) {
    if (line.Sender == turn.Account.Key) SettleRequest(turn, line);
  }
  Freshen(clan, turn.Now);  // The others see that nothing more can be given.
  WriteClan(turn.Store, clan);
}

}  // namespace Server
