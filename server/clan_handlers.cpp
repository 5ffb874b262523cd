#include <limits>

#include "data/chest_records.h"
#include "data/globals.h"
#include "data/player_text.h"
#include "net/leaderboard_actions.h"
#include "server/clans.h"
#include "server/max_length.h"
#include "server/players.h"

// Clans: their members, their chat, and donating cards.
namespace Server {

using namespace Net::Api;

namespace {

std::string OwnName(const RequestContext& context) {
  return context.Profile.Name.empty() ? DefaultPlayerName : context.Profile.Name;
}

// Returns the account key of a member. `key` is the one that other players know.
std::string FindMember(RequestContext& context, const ClanState& clan, const std::string& key) {
  for (const std::string& member : clan.Members) {
    if (FindVisibleKey(context, member) == key) return member;
  }
  throw OutdatedRequest("STR_MISSED_MEMBER");
}

void AnnounceInChat(RequestContext& context, ClanState& clan, const char* textId) {
  AddSystemMessage(context, clan, OwnName(context), textId);
}

int TrophiesOf(const Usr::Data::UserInfo& player) {
  const int* trophies = player.LastKnownTrophies.Find(Db::Globals::FIRST_ARENA);
  return trophies ? *trophies : 0;
}

// Sorted by trophies, the best member first.
std::vector<Usr::Data::UserInfo> MembersOf(RequestContext& context, const ClanState& clan) {
  std::vector<Usr::Data::UserInfo> members;
  for (const std::string& member : clan.Members) {
    auto info = context.PlayerCache->Find(context, FindVisibleKey(context, member));
    if (!info) continue;
    info->ClanKey = clan.Key;
    if (IsBot(member)) info->IsOnline = IsBotOnline(clan, member, context.Now);
    members.push_back(std::move(*info));
  }
  std::ranges::stable_sort(members, std::greater(), TrophiesOf);
  return members;
}

// Phone keyboards add a space after each word. A password that contains only spaces counts as none.
std::string NormalizePassword(const MaybeText& password) { return Usr::PlayerText::Trim(password.value_or("")); }

std::string ReadPassword(const MaybeText& text) {
  std::string password = NormalizePassword(text);
  if (!Usr::PlayerText::IsValidText(password, MaxLength::ClanPassword))
    throw InvalidRequest("Invalid/No such password is possible");
  return password;
}

void CheckFlag(const std::string& icon) {
  constexpr int flags = 48;
  for (int i = 0; i < flags; i++) {
    if (icon == "ClanFlag" + std::to_string(i)) return;
  }
  throw InvalidRequest("Invalid/There is no flag \"" + icon + "\"");
}

void CreateClan(RequestContext& context, const CreateClanRequest& ask, CreateClanResponse& answer) {
  std::string name = Usr::PlayerText::Trim(ask.Name);  // Phone keyboards add a space after each word.
  bool isNameUsed = !FindClans(context, "name = lower(?) LIMIT 1", {name}).empty();
  if (!context.Profile.ClanKey.empty()) answer.CreateResult = "alreadyInClan";
  else if (!Usr::PlayerText::IsClanName(name)) answer.CreateResult = "invalidClanName";
  else if (!Usr::PlayerText::IsValidText(ask.Description, MaxLength::ClanDescription))
    answer.CreateResult = "invalidClanDescription";
  else if (isNameUsed) answer.CreateResult = "clanNameUsed";
  if (!answer.CreateResult.empty()) return;
  CheckFlag(ask.Icon);
  std::string password = ReadPassword(ask.Password);
  context.Pay({.Hard = context.Data.Globals.ClanCost});
  ClanState clan{.Key = "c" + NewKey(),
                 .Name = name,
                 .Icon = ask.Icon,
                 .Description = ask.Description,
                 .Password = password,
                 .Members = {context.Account.Key},
                 .Leader = context.Account.Key,
                 .NextBotJoin = context.Now + 20 * Second};
  CountOwnTrophies(context, clan);
  AnnounceInChat(context, clan, "STR_CLAN_CHAT_CREATED");
  WriteClan(context.Store, clan);
  context.Profile.ClanKey = clan.Key;
  context.Refresh();
  answer.CreateResult = "ok";
}

// For actions that only the clan's leader may do. Throws an OutdatedRequest if somebody else leads it by now.
ClanState RequireLedClan(RequestContext& context) {
  ClanState clan = RefreshOwnClan(context);
  if (clan.Leader != context.Account.Key) throw OutdatedRequest("STR_MISSED_LEADER");
  return clan;
}

void EditClan(RequestContext& context, const EditClanRequest& ask, EditClanResponse& answer) {
  ClanState clan = RequireLedClan(context);
  if (!Usr::PlayerText::IsValidText(ask.Description, MaxLength::ClanDescription)) {
    answer.EditResult = "invalidClanDescription";
    return;
  }
  CheckFlag(ask.Icon);
  std::string password = ReadPassword(ask.Password);
  answer.EditResult = "ok";
  if (clan.Icon == ask.Icon && clan.Description == ask.Description && clan.Password == password) return;
  context.Pay({.Hard = context.Data.Globals.ClanEditCost});
  clan.Icon = ask.Icon;
  clan.Description = ask.Description;
  clan.Password = password;
  MarkUpdated(clan, context.Now);
  WriteClan(context.Store, clan);
}

void JoinClan(RequestContext& context, const JoinClanRequest& ask, JoinClanResponse& answer) {
  auto clan = ReadClan(context.Store, ask.Key);
  if (!clan) throw OutdatedRequest("STR_MISSED_CLAN_GONE");
  if (!context.Profile.ClanKey.empty()) throw OutdatedRequest("STR_MISSED");
  bool isBanned = std::ranges::find(clan->Banned, context.Account.Key) != clan->Banned.end();
  if (int(clan->Members.size()) >= context.Data.Globals.ClanMemberLimit) answer.JoinResult = "clanFull";
  else if (isBanned) answer.JoinResult = "banned";
  else if (!clan->Password.empty() && clan->Password != NormalizePassword(ask.Password))
    answer.JoinResult = "wrongPassword";
  if (!answer.JoinResult.empty()) return;
  clan->Members.push_back(context.Account.Key);
  CountOwnTrophies(context, *clan);
  AnnounceInChat(context, *clan, "STR_CLAN_CHAT_JOINED");
  // At once, because a later line would move the chat while the player is donating their first card.
  ScheduleRemark(context, *clan, People::Welcome, 0, 0);
  WriteClan(context.Store, *clan);
  context.Profile.ClanKey = clan->Key;
  context.Refresh();
  answer.JoinResult = "ok";
}

void LeaveClan(RequestContext& context, const LeaveClanRequest&) {
  ClanState clan = RefreshOwnClan(context);
  AnnounceInChat(context, clan, "STR_CLAN_CHAT_LEFT");
  SendWaitingChest(context, clan);
  Leave(context, clan, context.Account.Key);
  context.Profile.ClanKey.clear();
}

void FindClan(RequestContext& context, const FindClanRequest& ask, FindClanResponse& answer) {
  auto most = [](int wanted) { return std::to_string(wanted > 0 ? wanted : std::numeric_limits<int>::max()); };
  answer.Clans = FindClans(context,
                           "instr(name, lower(?)) > 0 AND trophies BETWEEN ? AND ? AND members BETWEEN ? AND ? "
                           "ORDER BY key LIMIT 50",
                           {Usr::PlayerText::Trim(ask.Query), std::to_string(ask.MinTrophies), most(ask.MaxTrophies),
                            std::to_string(ask.MinSize), most(ask.MaxSize)});
}

void GetSuggestedClans(RequestContext& context, const GetSuggestedClansRequest&, GetSuggestedClansResponse& answer) {
  answer.Clans = FindClans(context, "NOT has_password AND members < ? ORDER BY key LIMIT 50",
                           {std::to_string(context.Data.Globals.ClanMemberLimit)});
}

void GetClansLeaderboard(RequestContext& context, const GetClansLeaderboardRequest&,
                         GetClansLeaderboardResponse& answer) {
  for (const ClanOverview& clan : FindClans(context, "true ORDER BY trophies DESC, key LIMIT 100"))
    answer.Records.push_back({clan.Key, clan.Name, clan.Trophies, clan.MemberCount, clan.Icon});
}

void GetClanInfo(RequestContext& context, const GetClanInfoRequest& ask, GetClanInfoResponse& answer) {
  bool isOwn = !ask.Key.empty() && ask.Key == context.Profile.ClanKey;
  auto clan = isOwn ? RefreshOwnClan(context) : ReadClan(context.Store, ask.Key);
  if (!clan) throw OutdatedRequest("STR_MISSED_CLAN_GONE");
  answer.Clan = {.Key = clan->Key,
                 .Name = clan->Name,
                 .Icon = clan->Icon,
                 .Description = clan->Description,
                 .UsePassword = !clan->Password.empty(),
                 .Members = MembersOf(context, *clan)};
  if (clan->Leader == context.Account.Key) answer.Clan.CurrentPassword = clan->Password;
  answer.Clan.Leader = FindVisibleKey(context, clan->Leader);
  if (isOwn) answer.Clan.ClanChest = BuildChestEvent(context, *clan);
}

void ClaimClanChest(RequestContext& context, const ClaimClanChestRequest&, ClaimClanChestResponse& answer) {
  ClanState clan = RefreshOwnClan(context);
  const Db::ClanChestTier* reached = FindClaimableTier(context, clan);
  if (!reached) throw OutdatedRequest("STR_MISSED_CLAN_CHEST");
  clan.ChestClaimedBy.push_back(context.Account.Key);
  WriteClan(context.Store, clan);
  answer.Reward = context.UnpackAndGive(reached->ChestId);
  RemoveChestNews(context.Account);
  context.Count(Tasks::getClanChest);
}

void GetClanChat(RequestContext& context, const GetClanChatRequest&, GetClanChatResponse& answer) {
  ClanState clan = RefreshOwnClan(context);
  for (const ClanState::ChatMessage& line : clan.Chat) {
    ClanChatMessage message{
        FindVisibleKey(context, line.Sender), line.Index, line.Created, line.Type, line.Name, line.Payload};
    if (line.Payload["receivedBy"].IsObject()) {
      Json receivedBy = Json::Object();
      for (auto [donor, count] : line.Payload["receivedBy"])
        receivedBy.Set(FindVisibleKey(context, std::string(donor)), Json(count));
      message.Payload.Set("receivedBy", std::move(receivedBy));
      message.Payload.Set("closed", line.IsClosed);
    }
    answer.Messages.push_back(std::move(message));
  }
  answer.LastUpdateTimestamp = clan.LastUpdate;
}

void SendClanChatMessage(RequestContext& context, const SendClanChatMessageRequest& ask) {
  if (Usr::PlayerText::IsBlank(ask.Text) || !Usr::PlayerText::IsValidText(ask.Text, MaxLength::ChatMessage))
    throw InvalidRequest("Invalid/The message is empty, too long or has more than one line");
  ClanState clan = RefreshOwnClan(context);
  AddChatMessage(context, clan, "plain_text", Json::Object({{"text", ask.Text}}), context.Account.Key,
                 OwnName(context));
  if (context.Roll(1, 3) > 1) ScheduleRemark(context, clan, People::Answers, 5 * Second, 40 * Second);
  WriteClan(context.Store, clan);
}

void AssignClanRole(RequestContext& context, const AssignClanRoleRequest& ask) {
  ClanState clan = RequireLedClan(context);
  if (ask.Role == NameOf(Clan::Role::Leader)) clan.Leader = FindMember(context, clan, ask.MemberKey);
  WriteClan(context.Store, clan);
}

void ResignClanRole(RequestContext& context, const ResignClanRoleRequest&) {
  ClanState clan = RefreshOwnClan(context);
  auto next =
      std::ranges::find_if(clan.Members, [&](const std::string& member) { return member != context.Account.Key; });
  if (clan.Leader != context.Account.Key || next == clan.Members.end()) return;
  clan.Leader = *next;
  WriteClan(context.Store, clan);
}

void KickFromClan(RequestContext& context, const KickFromClanRequest& ask) {
  ClanState clan = RequireLedClan(context);
  std::string member = FindMember(context, clan, ask.Kick);
  if (member == context.Account.Key) throw InvalidRequest("Invalid/Leaders leave by themselves");
  auto reasons = EnumNames(KickFromClanRequest::KickReason());
  if (std::ranges::find(reasons, ask.Reason) == reasons.end())
    throw InvalidRequest("Invalid/There is no reason \"" + ask.Reason + "\"");
  if (ask.Reason == NameOf(KickFromClanRequest::KickReason::ABUSIVE)) clan.Banned.push_back(member);
  AddSystemMessage(context, clan, DisplayName(context, member), "STR_CLAN_CHAT_KICKED", ask.Reason);
  Leave(context, clan, member);
  UpdateOtherAccount(context.Store, member, [&](Server::Account& other) {
    other.Profile.ClanKey.clear();
    PostClanNews(other, context.Now, clan, "kicked", ask.Reason);
  });
}

// Card requests and donations.

void RequestCards(RequestContext& context, const RequestCardsRequest& ask) {
  if (context.Profile.NextClanCardRequestTimeStamp > context.Now) throw OutdatedRequest("STR_MISSED_FREE");
  CloseOwnRequest(context);
  ClanState clan = RefreshOwnClan(context);
  const std::string& rarity = context.Data.Units[ask.Card].Rarity;
  const Db::ClanDonationDefinition& rules = context.Data.ClanDonations[rarity];
  if (rarity == "Epic" && !BuildChestEvent(context, clan).AllowsEpicRequests(context.Now, context.Data.Globals))
    throw OutdatedRequest("STR_MISSED");
  context.Profile.NextClanCardRequestTimeStamp = context.Now + rules.CooldownHours * Hour;
  context.Account.HasRequestedCards = true;
  context.Account.CardsAskedAt = context.Now;
  AddChatMessage(
      context, clan, "card_request",
      Json::Object(
          {{"cardRequested", ask.Card}, {"receiveLimit", rules.RequestAmount}, {"receivedBy", Json::Object()}}),
      context.Account.Key, OwnName(context));
  WriteClan(context.Store, clan);
  context.Count(Tasks::requestCard);
}

void DonateCards(RequestContext& context, const DonateCardsRequest& ask) {
  ClanState clan = RefreshOwnClan(context);
  auto line = std::ranges::find(clan.Chat, ask.MessageIndex, &ClanState::ChatMessage::Index);
  if (line == clan.Chat.end() || line->Type != "card_request" || line->IsClosed || line->Sender == context.Account.Key)
    throw OutdatedRequest("STR_MISSED_REQUEST");
  std::string id = line->Payload["cardRequested"].Text();
  const std::string& rarity = context.Data.Units[id].Rarity;
  const Db::ClanDonationDefinition& rules = context.Data.ClanDonations[rarity];

  int64_t window = context.Data.Globals.DailyDonationResetTimer * int64_t(1000);
  if (context.Now >= context.Profile.DailyDonationTimestamp + window) {
    context.Profile.DailyDonationTimestamp = context.Now;
    context.Profile.DailyDonations.Clear();
  }
  int& today = context.Profile.DailyDonations.GetOrAdd(rarity);
  JsonView given = line->Payload["receivedBy"][context.Account.Key];
  auto* card = context.Profile.Cards.OwnedCards.Find(id);
  int limit = line->Payload["receiveLimit"].Int();
  if (ReceivedCards(*line) >= limit) throw OutdatedRequest("STR_MISSED_REQUEST");
  if (!card || card->Count < 1 || card->Level >= card->MaxLevel()) throw OutdatedRequest("STR_MISSED_PRICE");
  if (today >= rules.DailyLimit || (!given.IsNull() && given.Int() >= rules.DonationAmount))
    throw OutdatedRequest("STR_MISSED_GIVING");
  card->Count--;
  today++;
  AddDonation(clan, *line, context.Account.Key, context.Now);
  if (ReceivedCards(*line) >= limit) CloseCardRequest(context, *line);
  ScheduleThanks(context, clan, line->Sender);
  WriteClan(context.Store, clan);
  context.GiveReward({.Soft = rules.RewardSC});
  context.Count(Tasks::donateCard);
  context.Count(Tasks::donateCardsOfRarity, 1, {rarity});
}

}  // namespace

void ActionHandlers::AddClanHandlers() {
  On(CreateClan);
  On(EditClan);
  On(JoinClan);
  On(LeaveClan);
  On(FindClan);
  On(GetSuggestedClans);
  On(GetClansLeaderboard);
  On(GetClanInfo);
  On(ClaimClanChest);
  On(GetClanChat);
  On(SendClanChatMessage);
  On(AssignClanRole);
  On(ResignClanRole);
  On(KickFromClan);
  On(RequestCards);
  On(DonateCards);
}

}  // namespace Server
