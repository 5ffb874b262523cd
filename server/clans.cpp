#include "server/clans.h"

#include <algorithm>

#include "data/chest_records.h"
#include "data/globals.h"
#include "data/writing.h"
#include "server/battlefields.h"
#include "server/players.h"

namespace Server {

using Net::Api::ClanChestEvent;

namespace {

constexpr size_t ChatLength = 100;
constexpr int64_t Week = 7 * Day;
constexpr int64_t ChestRuns = 5 * Day;
constexpr int64_t ChestIsClaimed = Week - ChestRuns;  // What is left then comes by mail.

// The made-up members win as the days go by, some more and some less.
int VictoriesOf(const Turn& turn, const ClanState& clan, const std::string& member) {
  const int* won = clan.Victories.Find(member);
  if (!won || !IsMadeUp(member)) return won ? *won : 0;
  int64_t played = std::clamp<int64_t>(turn.Now - clan.ChestStart, 0, ChestRuns);
  auto eagerness = int64_t(std::strtoul(member.c_str() + 2, nullptr, 10) % 4);
  return int(played * eagerness / Day);
}

std::vector<std::string> Neighbours(const ClanState& clan) {
  std::vector<std::string> neighbours;
  std::ranges::copy_if(clan.Members, std::back_inserter(neighbours), IsMadeUp);
  return neighbours;
}

template <class T>
const T& Any(Turn& turn, const std::vector<T>& of) {
  return of[size_t(turn.Roll(0, int(of.size()) - 1))];
}

// The made-up members who can answer a request: nobody gives to themselves.
std::vector<std::string> Givers(const ClanState& clan, const ClanState::Line& request) {
  std::vector<std::string> givers = Neighbours(clan);
  std::erase(givers, request.Sender);
  return givers;
}

// They begin with a first card soon, and then give one every twenty minutes. Requests of their own they leave to the
// player for the most part.
int GiftsBy(const ClanState& clan, const ClanState::Line& request, int64_t now) {
  if (request.Type != "card_request" || request.IsSettled || Givers(clan, request).empty()) return 0;
  int limit = request.Payload["receiveLimit"].Int();
  auto waited = now - request.Created;
  if (IsMadeUp(request.Sender)) return std::min(int(waited / Hour), limit / 2);
  return waited < Minute ? 0 : std::min(int(waited / (Hour / 3)) + 1, limit);
}

void GiveCards(Turn& turn, ClanState& clan) {
  for (ClanState::Line& line : clan.Chat) {
    while (ReceivedCards(line) < GiftsBy(clan, line, turn.Now)) {
      std::vector<std::string> givers = Givers(clan, line);
      GiveToRequest(clan, line, givers[size_t(ReceivedCards(line)) % givers.size()], turn.Now);
      if (ReceivedCards(line) >= line.Payload["receiveLimit"].Int()) SettleRequest(turn, line);
    }
  }
}

// Now and then one of them needs something, best of all what the player can spare.
void AskForCards(Turn& turn, ClanState& clan, const std::vector<std::string>& neighbours) {
  for (const ClanState::Line& line : clan.Chat) {
    if (line.Type == "card_request" && IsMadeUp(line.Sender) && turn.Now - line.Created < 4 * Hour) return;
  }
  std::vector<const Usr::Data::CardInfo*> wishes, spare;
  for (const auto& [id, card] : turn.Profile.Cards.OwnedCards) {
    if (!turn.Data.ClanDonations.Contains(card.Definition().Rarity) || card.Definition().Rarity == "Epic") continue;
    wishes.push_back(&card);
    if (card.Count > 0 && card.Level < card.MaxLevel()) spare.push_back(&card);
  }
  if (wishes.empty()) return;
  const Usr::Data::CardInfo& card = *Any(turn, spare.empty() ? wishes : spare);
  const std::string& sender = Any(turn, neighbours);
  Say(turn, clan, "card_request",
      Json::Object({{"cardRequested", card.Id},
                    {"receiveLimit", turn.Data.ClanDonations[card.Definition().Rarity].RequestAmount},
                    {"receivedBy", Json::Object()}}),
      sender, ShownName(turn, sender));
}

// Whoever reads it does so in their own language. Games know one or the other.
Json Spoken(const std::string& textId) { return Json::Object({{"textId", textId}, {"text", textId}}); }

void Talk(Turn& turn, ClanState& clan) {
  std::vector<ClanState::Remark> due;
  std::ranges::copy_if(clan.Remarks, std::back_inserter(due),
                       [&](const auto& remark) { return remark.At <= turn.Now; });
  std::erase_if(clan.Remarks, [&](const auto& remark) { return remark.At <= turn.Now; });
  for (const ClanState::Remark& remark : due) {
    Say(turn, clan, "plain_text", Spoken(remark.Text), remark.Speaker, ShownName(turn, remark.Speaker));
  }
  if (!clan.Remarks.empty()) return;
  const auto& next = People::Chatter[turn.Roll(0, int(std::size(People::Chatter)) - 1)];
  PlanRemark(turn, clan, next, 4 * Minute, 25 * Minute);
}

// Whoever founds a clan isn't alone for long. Those who come are about as good as they are.
void LetSomebodyJoin(Turn& turn, ClanState& clan) {
  constexpr size_t enough = 12;
  if (clan.NextNewcomer == 0 && Neighbours(clan).empty()) clan.NextNewcomer = turn.Now + 20 * Second;
  while (clan.NextNewcomer > 0 && clan.NextNewcomer <= turn.Now) {
    clan.NextNewcomer += int64_t(clan.Members.size()) * turn.Roll(10, 30) * Minute;
    if (!clan.Password.empty() || clan.Members.size() >= enough) continue;
    const int* trophies = turn.Profile.Trophies.Find(turn.User.MainArena());
    std::set<std::string> names;
    for (const std::string& other : clan.Members) names.insert(ShownName(turn, other));
    unsigned number = WithFreshName(unsigned(turn.Roll(1, 1'000'000)), names);
    std::string member =
        MadeUpKey(number, turn.Profile.Level / 2 + 1, (trophies ? *trophies : 0) * turn.Roll(60, 110) / 100);
    clan.Members.push_back(member);
    AnnounceNewsOf(turn, clan, ShownName(turn, member), "STR_CLAN_CHAT_JOINED");
  }
}

void LetNeighboursLive(Turn& turn, ClanState& clan) {
  std::vector<std::string> neighbours = Neighbours(clan);
  if (neighbours.empty()) return;
  GiveCards(turn, clan);
  Talk(turn, clan);
  AskForCards(turn, clan, neighbours);
}

const Db::ClanChestTier* ReachedTier(Turn& turn, const ClanState& clan) {
  int total = 0;
  for (const auto& [member, none] : clan.Victories) total += VictoriesOf(turn, clan, member);
  const Db::ClanChestTier* reached = nullptr;
  for (const Db::ClanChestTier& tier : turn.Data.ClanChestTiers) {
    if (total >= tier.Victories) reached = &tier;
  }
  return reached;
}

// Whoever has helped and never opened the chest gets it by mail.
void SendLastChest(Turn& turn, const ClanState& clan) {
  const Db::ClanChestTier* reached = ReachedTier(turn, clan);
  if (!reached) return;
  auto send = [&](Account& member) {
    ForgetChestNews(member);
    Post(member, turn.Now, Usr::Data::InboxMessageTypes::PlainText, Json::Object({{"text", "STR_INBOX_CLAN_CHEST"}}),
         turn.Unpack(reached->ChestId));
  };
  for (const auto& [member, won] : clan.Victories) {
    bool hasClaimed = std::ranges::find(clan.ChestClaimed, member) != clan.ChestClaimed.end();
    if (IsMadeUp(member) || won < 1 || hasClaimed) continue;
    if (member == turn.Account.Key) send(turn.Account);
    else ChangeOther(turn.Store, member, send);
  }
}

void RenewChest(Turn& turn, ClanState& clan) {
  int64_t start = turn.Now / Week * Week;
  if (clan.ChestStart == start) return;
  if (clan.ChestStart == 0 && !IsMadeUp(clan.Leader)) {
    bool isFull = turn.Now >= start + ChestRuns;  // Others open theirs now, and a new clan waits for the next one.
    clan.FirstChest = isFull ? start + Week : start;
  }
  if (clan.ChestStart < start) SendLastChest(turn, clan);  // Else a clock was wrong.
  clan.ChestStart = start;
  clan.Victories.Clear();
  clan.ChestClaimed.clear();
  if (start < clan.FirstChest) return;
  for (const std::string& member : clan.Members) clan.Victories.Set(member, 0);
}

// Friends who found a clan don't all come in the same moment.
void LetFriendsHelp(ClanState& clan) {
  if (clan.ChestStart != clan.FirstChest) return;
  for (const std::string& member : clan.Members) {
    if (!IsMadeUp(member) && !clan.Victories.Contains(member)) clan.Victories.Set(member, 0);
  }
}

// A clock that ran ahead once has left times behind that are far away, and an update may have taken a card.
void CatchUp(Turn& turn, ClanState& clan) {
  std::erase_if(clan.Remarks, [&](const auto& remark) { return remark.At > turn.Now + Hour; });
  clan.NextNewcomer = std::min(clan.NextNewcomer, turn.Now + Day);
  if (clan.FirstChest > turn.Now + ChestIsClaimed) clan.FirstChest = clan.ChestStart = 0;  // As if it were founded now.
  std::erase_if(clan.Chat, [&](ClanState::Line& line) {
    line.Created = std::min(line.Created, turn.Now);
    if (line.Type == "plain_text" && IsMadeUp(line.Sender))  // They once spoke in only one of both ways.
      line.Payload = Spoken(line.Payload[line.Payload["text"].IsAbsent() ? "textId" : "text"].Text());
    bool isGone = line.Type == "card_request" && !HasCard(turn.Data, line.Payload["cardRequested"].Text());
    if (isGone) SettleRequest(turn, line);
    return isGone;
  });
}

// A new season has begun. It takes trophies from all, and who hasn't played in the last one brings none to the clan.
void CountTrophiesAnew(Turn& turn, ClanState& clan) {
  clan.Trophies.Clear();
  for (const std::string& member : clan.Members) {
    auto account = IsMadeUp(member) ? std::nullopt : ReadAccount(turn.Store, member);
    if (!account) continue;
    int64_t age = turn.Now / Season - account->Season;
    int trophies = ClanTrophies(*account);
    if (age == 1) trophies -= PaidAtSeasonsEnd(turn.Data, Db::Globals::FIRST_ARENA, trophies);
    clan.Trophies.Set(member, age > 1 ? 0 : trophies);
  }
}

// Clans of made-up players, so that there are some to join.
void FoundFirstClans(Turn& turn) {
  int flag = 0;
  for (const People::MadeUpClan& founder : People::Clans) {
    ClanState clan{.Key = "c" + NewKey(),
                   .Name = founder.Name,
                   .Icon = "ClanFlag" + std::to_string(2 * flag++),
                   .Description = founder.Description};
    std::set<std::string> names;
    for (int i = 0; i < founder.Members; i++) {
      unsigned number = WithFreshName(unsigned(turn.Roll(1, 1'000'000)), names);
      clan.Members.push_back(MadeUpKey(number, turn.Roll(founder.Level, founder.Level + 2),
                                       turn.Roll(founder.Level * 40, founder.Level * 100)));
    }
    for (int i = 0; i < 4; i++) PlanRemark(turn, clan, People::Chatter[i], 0, 0);
    clan.Leader = clan.Members.front();
    RenewChest(turn, clan);
    WriteClan(turn.Store, clan);
  }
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

std::vector<Net::Api::ClanOverview> AllClans(Turn& turn) {
  const std::string done = "counted in season " + std::to_string(turn.Now / Season);
  if (auto founded = turn.Store.Read("clans", "founded"); founded != done) {
    turn.Store.Write("clans", "founded", done);
    if (!founded) FoundFirstClans(turn);
    for (const std::string& key : turn.Store.Keys(Clan)) {
      auto clan = ReadClan(turn.Store, key);
      if (!clan) continue;
      CountTrophiesAnew(turn, *clan);
      WriteClan(turn.Store, *clan);
    }
  }
  std::vector<Net::Api::ClanOverview> clans;
  for (const auto& [key, text] : turn.Store.ReadAll(Overview))
    clans.push_back(ReadRecord<Net::Api::ClanOverview>(Json::Parse(text, Overview)));
  return clans;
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
  RenewChest(turn, *clan);
  LetFriendsHelp(*clan);
  LetSomebodyJoin(turn, *clan);
  LetNeighboursLive(turn, *clan);
  const int* trophies = clan->Trophies.Find(turn.Account.Key);
  if (!trophies || *trophies != ClanTrophies(turn.Account)) Freshen(*clan, turn.Now);
  clan->Trophies.Set(turn.Account.Key, ClanTrophies(turn.Account));
  WriteClan(turn.Store, *clan);
  return *clan;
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

void PlanRemark(Turn& turn, ClanState& clan, const People::Talk& about, int64_t soonest, int64_t latest,
                std::string speaker) {
  constexpr size_t most = 10;  // However much the others write.
  std::vector<std::string> neighbours = Neighbours(clan);
  if (neighbours.empty() || clan.Remarks.size() >= most) return;
  if (speaker.empty()) speaker = Any(turn, neighbours);
  int64_t at = turn.Now + turn.Roll(int(soonest), int(latest));
  std::string text = "STR_TALK_" + std::string(about.Kind) + "_" + std::to_string(turn.Roll(1, about.Lines));
  clan.Remarks.push_back({at, std::move(speaker), std::move(text)});
}

int64_t ChatMark(const ClanState& clan, int64_t now) {
  bool hasNews =
      (clan.NextNewcomer > 0 && clan.NextNewcomer <= now) ||
      std::ranges::any_of(clan.Remarks, [&](const auto& remark) { return remark.At <= now; }) ||
      std::ranges::any_of(clan.Chat, [&](const auto& line) { return ReceivedCards(line) < GiftsBy(clan, line, now); });
  return clan.LastUpdate + (hasNews ? 1 : 0);
}

bool IsAwake(const ClanState& clan, const std::string& madeUp, int64_t now) {
  bool hasJustSpoken = std::ranges::any_of(
      clan.Chat, [&](const auto& line) { return line.Sender == madeUp && now - line.Created < 5 * Minute; });
  return hasJustSpoken || (std::strtoul(madeUp.c_str() + 2, nullptr, 10) + uint64_t(now / Hour)) % 3 == 0;
}

void Leave(Turn& turn, ClanState& clan, const std::string& member) {
  for (ClanState::Line& line : clan.Chat) {
    if (line.Sender == member) SettleRequest(turn, line);
  }
  std::erase(clan.Members, member);
  clan.Trophies.Remove(member);
  auto forgetLead = [](Account& account) {
    std::erase_if(account.Profile.Inbox.Messages, [](const auto& entry) {
      const auto* news = dynamic_cast<const Usr::Data::ClanMessage*>(entry.second.get());
      return news && news->ClanMsgType == "admin";
    });
  };
  auto forget = [&](Account& account) {  // They no longer lead it, if they haven't even heard of that.
    ForgetChestNews(account);
    forgetLead(account);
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
    ChangeOther(turn.Store, clan.Leader, [&](Account& leader) {
      forgetLead(leader);  // Who leads again and again reads it once.
      Post(leader, turn.Now, Usr::Data::InboxMessageTypes::ClanMessage,
           Json::Object({{"clanMsgType", "admin"}, {"clanName", clan.Name}, {"clanIcon", clan.Icon}}));
    });
  }
  WriteClan(turn.Store, clan);
}

ClanChestEvent ChestFor(Turn& turn, const ClanState& clan) {
  using enum ClanChestEvent::EventState;
  ClanChestEvent chest{
      .State = RUNNING,
      .StarTime = clan.ChestStart,
      .EndTime = clan.ChestStart + ChestRuns,
      .EndGraceTime = clan.ChestStart + ChestRuns + ChestIsClaimed,
      .IsChestClaimed = std::ranges::find(clan.ChestClaimed, turn.Account.Key) != clan.ChestClaimed.end()};
  for (const auto& [member, none] : clan.Victories) {
    if (std::string key = PublicKey(turn, member); !key.empty())
      chest.Contributors.Set(key, VictoriesOf(turn, clan, member));
  }
  if (turn.Now >= chest.EndTime) chest.State = CLAIMING;
  // For who has nothing to claim (any more) it is over, and they see when the next one starts.
  bool isOver = turn.Now >= chest.EndGraceTime || !chest.IsParticipating(turn.Account.Key);
  if (chest.State == CLAIMING && isOver) {
    chest.State = CLOSED;
    chest.StarTime = clan.ChestStart + Week;
  }
  return chest;
}

const Db::ClanChestTier* ChestToClaim(Turn& turn, const ClanState& clan) {
  if (ChestFor(turn, clan).State != ClanChestEvent::EventState::CLAIMING || clan.Victories[turn.Account.Key] < 1)
    return nullptr;
  return ReachedTier(turn, clan);
}

// Once a week those who helped to fill the chest hear that it can be opened.
void Turn::RenewClan() {
  int64_t start = Now / Week * Week;
  if (!Profile.ClanKey.empty() && !ReadClan(Store, Profile.ClanKey)) Profile.ClanKey.clear();  // It was damaged.
  if (Profile.ClanKey.empty()) return;
  SettleOwnRequest(*this);
  int trophies = ClanTrophies(Account);
  bool hasChanged = std::exchange(Account.TrophiesInClan, trophies) != trophies;
  if (std::exchange(Account.ClanWeek, start) != start || hasChanged) OwnClan(*this);  // There may be mail.
  if (Account.ToldOfClanChest == start || Now < start + ChestRuns) return;
  Account.ToldOfClanChest = start;
  if (ChestToClaim(*this, OwnClan(*this)))
    Post(Account, Now, Usr::Data::InboxMessageTypes::ClanChestInfoMessage, Json::Object());
}

void ForgetChestNews(Account& member) {
  std::erase_if(member.Profile.Inbox.Messages, [](const auto& letter) {
    return letter.second->MessageType == int(Usr::Data::InboxMessageTypes::ClanChestInfoMessage);
  });
}

void AddClanVictory(Turn& turn) {
  if (turn.Profile.ClanKey.empty()) return;
  ClanState clan = OwnClan(turn);
  int* won = clan.Victories.Find(turn.Account.Key);
  if (!won || turn.Now >= clan.ChestStart + ChestRuns) return;
  ++*won;
  Freshen(clan, turn.Now);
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
