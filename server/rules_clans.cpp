#include "base/date.h"
#include "net/clan_actions.h"
#include "server/clans.h"
#include "server/players.h"

// Clans: who is in them, what they say, and the cards that they give each other.
namespace Server {

using namespace Net::Api;

std::optional<ClanState> ReadClan(Store& store, const std::string& key) {
  auto text = store.Read("clan", key);
  if (!text) return std::nullopt;
  return ReadRecord<ClanState>(Json::Parse(*text, "clan"));
}

namespace {

constexpr size_t ChatLength = 100;

void WriteClan(Store& store, const ClanState& clan) { store.Write("clan", clan.Key, WriteRecord(clan).Write()); }

ClanState OwnClan(Turn& turn) {
  auto clan = ReadClan(turn.Store, turn.Profile.ClanKey);
  if (!clan) throw Refusal("Invalid/The player is in no clan");
  return *clan;
}

// Members are known to each other by their public keys; here by their own ones.
std::string MemberNamed(Turn& turn, const ClanState& clan, const std::string& key) {
  for (const std::string& member : clan.Members) {
    auto account = member == key ? std::nullopt : ReadAccount(turn.Store, member);
    if (member == key || (account && KeyFor(turn.Account, *account) == key)) return member;
  }
  throw Refusal("Invalid/There is no such member");
}

template <class Change>
void ChangeOther(Turn& turn, const std::string& key, Change change) {
  auto other = ReadAccount(turn.Store, key);
  if (!other) return;
  change(*other);
  other->IsChangedByOthers = true;
  WriteAccount(turn.Store, *other);
}

void Say(Turn& turn, ClanState& clan, const std::string& type, Json payload, const std::string& sender) {
  int index = clan.Chat.empty() ? 1 : clan.Chat.back().Index + 1;
  clan.Chat.push_back({sender, index, turn.Now, type, turn.Profile.Name.empty() ? turn.Profile.Id : turn.Profile.Name,
                       std::move(payload)});
  if (clan.Chat.size() > ChatLength) clan.Chat.erase(clan.Chat.begin());
  clan.LastUpdate = std::max(clan.LastUpdate + 1, turn.Now);
}

void Announce(Turn& turn, ClanState& clan, const char* textId) {
  std::string name = turn.Profile.Name.empty() ? turn.Profile.Id : turn.Profile.Name;
  Say(turn, clan, "localized_message", Json::Object({{"textId", textId}, {"params", Json::Object({{"name", name}})}}),
      "");
}

void Leave(Turn& turn, ClanState& clan, const std::string& member) {
  std::erase(clan.Members, member);
  if (clan.Members.empty()) {
    turn.Store.Delete("clan", clan.Key);
    return;
  }
  if (clan.Leader == member) clan.Leader = clan.Members.front();
  WriteClan(turn.Store, clan);
}

ClanOverview Overview(Turn& turn, const ClanState& clan) {
  ClanOverview overview{.Key = clan.Key, .Icon = clan.Icon, .Name = clan.Name,
                        .MemberCount = static_cast<int>(clan.Members.size()), .UsePassword = !clan.Password.empty()};
  for (const std::string& member : clan.Members) {
    auto account = ReadAccount(turn.Store, member);
    const int* trophies = account ? account->Profile.Trophies.Find(Db::Globals::FIRST_ARENA) : nullptr;
    overview.Trophies += trophies ? *trophies : 0;
  }
  return overview;
}

template <class Test>
std::vector<ClanOverview> FindClans(Turn& turn, Test test) {
  std::vector<ClanOverview> found;
  for (const std::string& key : turn.Store.Keys("clan")) {
    auto clan = ReadClan(turn.Store, key);
    if (!clan) continue;
    ClanOverview overview = Overview(turn, *clan);
    if (test(overview)) found.push_back(std::move(overview));
    if (found.size() == 50) break;
  }
  return found;
}

}  // namespace

void Rules::AddClans() {
  On<CreateClanRequest>([](Turn& turn, const auto& ask, auto& answer) {
    bool isNameUsed = !FindClans(turn, [&](const ClanOverview& clan) { return clan.Name == ask.Name; }).empty();
    if (!turn.Profile.ClanKey.empty()) answer.CreateResult = "alreadyInClan";
    else if (ask.Name.size() < 3 || ask.Name.size() > 60) answer.CreateResult = "invalidClanName";
    else if (ask.Description.size() > 500) answer.CreateResult = "invalidClanDescription";
    else if (isNameUsed) answer.CreateResult = "clanNameUsed";
    if (!answer.CreateResult.empty()) return;
    turn.Pay({.Hard = turn.Data.Globals.ClanCost});
    ClanState clan{.Key = "c" + NewKey(), .Name = ask.Name, .Icon = ask.Icon, .Description = ask.Description,
                   .Password = ask.Password.value_or(""), .Members = {turn.Account.Key}, .Leader = turn.Account.Key};
    Announce(turn, clan, "STR_CLAN_CHAT_CREATED");
    WriteClan(turn.Store, clan);
    turn.Profile.ClanKey = clan.Key;
    turn.Count(Tasks::joinClan);
    answer.CreateResult = "ok";
  });
  On<EditClanRequest>([](Turn& turn, const auto& ask, auto& answer) {
    ClanState clan = OwnClan(turn);
    if (clan.Leader != turn.Account.Key) throw Refusal("Invalid/Only the leader changes the clan");
    turn.Pay({.Hard = turn.Data.Globals.ClanEditCost});
    clan.Icon = ask.Icon;
    clan.Description = ask.Description;
    clan.Password = ask.Password.value_or("");
    WriteClan(turn.Store, clan);
    answer.EditResult = "ok";
  });
  On<JoinClanRequest>([](Turn& turn, const auto& ask, auto& answer) {
    auto clan = ReadClan(turn.Store, ask.Key);
    if (!clan || !turn.Profile.ClanKey.empty()) throw Refusal("Invalid/This clan can't be joined");
    if (static_cast<int>(clan->Members.size()) >= turn.Data.Globals.ClanMemberLimit) answer.JoinResult = "clanFull";
    else if (!clan->Password.empty() && clan->Password != ask.Password) answer.JoinResult = "wrongPassword";
    if (!answer.JoinResult.empty()) return;
    clan->Members.push_back(turn.Account.Key);
    Announce(turn, *clan, "STR_CLAN_CHAT_JOINED");
    WriteClan(turn.Store, *clan);
    turn.Profile.ClanKey = clan->Key;
    turn.Count(Tasks::joinClan);
    answer.JoinResult = "ok";
  });
  On<LeaveClanRequest>([](Turn& turn, const auto&, auto&) {
    ClanState clan = OwnClan(turn);
    Announce(turn, clan, "STR_CLAN_CHAT_LEFT");
    Leave(turn, clan, turn.Account.Key);
    turn.Profile.ClanKey.clear();
  });

  On<FindClanRequest>([](Turn& turn, const auto& ask, auto& answer) {
    answer.Clans = FindClans(turn, [&](const ClanOverview& clan) {
      return clan.Name.find(ask.Query) != std::string::npos && clan.Trophies >= ask.MinTrophies &&
             clan.MemberCount >= ask.MinSize && (ask.MaxTrophies <= 0 || clan.Trophies <= ask.MaxTrophies) &&
             (ask.MaxSize <= 0 || clan.MemberCount <= ask.MaxSize);
    });
  });
  On<GetSuggestedClansRequest>([](Turn& turn, const auto&, auto& answer) {
    answer.Clans = FindClans(turn, [&](const ClanOverview& clan) {
      return !clan.UsePassword && clan.MemberCount < turn.Data.Globals.ClanMemberLimit;
    });
  });
  On<GetClansLeaderboardRequest>([](Turn& turn, const auto&, auto& answer) {
    for (const ClanOverview& clan : FindClans(turn, [](auto&) { return true; })) {
      answer.Records.push_back({clan.Key, clan.Name, clan.Trophies, clan.MemberCount, clan.Icon});
    }
    std::ranges::stable_sort(answer.Records, std::greater(), &GetClansLeaderboardResponse::Record::Trophies);
  });

  On<GetClanInfoRequest>([](Turn& turn, const auto& ask, auto& answer) {
    auto clan = ReadClan(turn.Store, ask.Key);
    if (!clan) throw Refusal("Invalid/There is no such clan");
    answer.Clan = {.Key = clan->Key,
                   .Name = clan->Name,
                   .Icon = clan->Icon,
                   .Description = clan->Description,
                   .UsePassword = !clan->Password.empty()};
    if (clan->Leader == turn.Account.Key) answer.Clan.CurrentPassword = clan->Password;
    for (const std::string& member : clan->Members) {
      auto account = ReadAccount(turn.Store, member);
      if (!account) continue;
      answer.Clan.Members.push_back(PublicInfo(turn.Account, *account, turn.Data));
      if (member == clan->Leader) answer.Clan.Leader = answer.Clan.Members.back().Key;
    }
  });

  On<GetClanChatRequest>([](Turn& turn, const auto&, auto& answer) {
    ClanState clan = OwnClan(turn);
    auto shown = [&](const std::string& key) {
      auto account = key.empty() || key == turn.Account.Key ? std::nullopt : ReadAccount(turn.Store, key);
      return account ? KeyFor(turn.Account, *account) : key;
    };
    for (const ClanState::Line& line : clan.Chat) {
      ClanChatMessage message{shown(line.Sender), line.Index, line.Created, line.Type, line.Name, line.Payload};
      if (line.Payload["receivedBy"].IsObject()) {
        Json receivedBy = Json::Object();
        for (auto [donor, count] : line.Payload["receivedBy"]) receivedBy.Set(shown(std::string(donor)), Json(count));
        message.Payload.Set("receivedBy", std::move(receivedBy));
      }
      answer.Messages.push_back(std::move(message));
    }
    answer.LastUpdateTimestamp = clan.LastUpdate;
  });
  On<SendClanChatMessageRequest>([](Turn& turn, const auto& ask, auto&) {
    if (ask.Text.empty() || ask.Text.size() > 2000) throw Refusal("Invalid/The message is empty or too long");
    ClanState clan = OwnClan(turn);
    Say(turn, clan, "plain_text", Json::Object({{"text", ask.Text}}), turn.Account.Key);
    WriteClan(turn.Store, clan);
  });

  On<AssignClanRoleRequest>([](Turn& turn, const auto& ask, auto&) {
    ClanState clan = OwnClan(turn);
    if (clan.Leader != turn.Account.Key) throw Refusal("Invalid/Only the leader gives roles");
    if (ask.Role == NameOf(Clan::Role::Leader)) clan.Leader = MemberNamed(turn, clan, ask.MemberKey);
    WriteClan(turn.Store, clan);
  });
  On<ResignClanRoleRequest>([](Turn& turn, const auto&, auto&) {
    ClanState clan = OwnClan(turn);
    auto next =
        std::ranges::find_if(clan.Members, [&](const std::string& member) { return member != turn.Account.Key; });
    if (clan.Leader != turn.Account.Key || next == clan.Members.end()) return;
    clan.Leader = *next;
    WriteClan(turn.Store, clan);
  });
  On<KickFromClanRequest>([](Turn& turn, const auto& ask, auto&) {
    ClanState clan = OwnClan(turn);
    if (clan.Leader != turn.Account.Key) throw Refusal("Invalid/Only the leader sends members away");
    std::string member = MemberNamed(turn, clan, ask.Kick);
    if (member == turn.Account.Key) throw Refusal("Invalid/Leaders leave by themselves");
    Leave(turn, clan, member);
    ChangeOther(turn, member, [](Server::Account& other) { other.Profile.ClanKey.clear(); });
  });

  // Cards that members ask for and give.
  On<RequestCardsRequest>([](Turn& turn, const auto& ask, auto&) {
    ClanState clan = OwnClan(turn);
    const Db::ClanDonationDefinition& rules = turn.Data.ClanDonations[turn.Data.Units[ask.Card].Rarity];
    if (turn.Profile.NextClanCardRequestTimeStamp > turn.Now) throw Refusal("Invalid/The last request is too recent");
    turn.Profile.NextClanCardRequestTimeStamp = turn.Now + rules.CooldownHours * int64_t(3600'000);
    Say(turn, clan, "card_request",
        Json::Object(
            {{"cardRequested", ask.Card}, {"receiveLimit", rules.RequestAmount}, {"receivedBy", Json::Object()}}),
        turn.Account.Key);
    WriteClan(turn.Store, clan);
    turn.Count(Tasks::requestCard);
  });
  On<DonateCardsRequest>([](Turn& turn, const auto& ask, auto&) {
    ClanState clan = OwnClan(turn);
    auto line = std::ranges::find(clan.Chat, ask.MessageIndex, &ClanState::Line::Index);
    if (line == clan.Chat.end() || line->Type != "card_request" || line->Sender == turn.Account.Key)
      throw Refusal("Invalid/Nobody asks for these cards");
    std::string id = line->Payload["cardRequested"].Text();
    const std::string& rarity = turn.Data.Units[id].Rarity;
    const Db::ClanDonationDefinition& rules = turn.Data.ClanDonations[rarity];
    auto* card = turn.Profile.Cards.OwnedCards.Find(id);

    int received = 0;
    Json receivedBy(line->Payload["receivedBy"]);
    for (auto [donor, count] : receivedBy) received += count.Int();
    if (turn.Now >= turn.Profile.DailyDonationTimestamp + turn.Data.Globals.DailyDonationResetTimer * int64_t(1000)) {
      turn.Profile.DailyDonationTimestamp = turn.Now;
      turn.Profile.DailyDonations.Clear();
    }
    int& today = turn.Profile.DailyDonations.Make(rarity);
    int count = std::min(std::max(rules.DonationAmount, 1), rules.RequestAmount - received);
    if (!card || card->Count < count || count <= 0 || today >= rules.DailyLimit)
      throw Refusal("Invalid/These cards can't be given");
    card->Count -= count;
    today++;
    receivedBy.Set(turn.Account.Key,
                   (receivedBy[turn.Account.Key].IsNull() ? 0 : receivedBy[turn.Account.Key].Int()) + count);
    line->Payload.Set("receivedBy", std::move(receivedBy));
    clan.LastUpdate = std::max(clan.LastUpdate + 1, turn.Now);
    WriteClan(turn.Store, clan);
    ChangeOther(turn, line->Sender, [&](Server::Account& other) {
      if (auto* owned = other.Profile.Cards.OwnedCards.Find(id)) owned->Count += count;
    });
    turn.Give({.Soft = rules.RewardSC});
    turn.Count(Tasks::donateCard, count);
    turn.Count(Tasks::donateCardsOfRarity, count, {rarity});
  });
}

}  // namespace Server
