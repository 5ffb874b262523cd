/*
 * Handles what players do with clans: founding, joining and leaving them, searching, chatting,
 * managing members and giving cards. A handler that changes a clan works on a local ClanState, so
 * its changes last only once WriteClan or RemoveMember has saved them. Membership is stored twice,
 * in the clan's Members and in the player's Profile.ClanKey, and handlers that add or remove a
 * member update both. Expected refusals are put into the response as a result text, while outdated
 * or malformed requests throw. Account keys pass through FindVisibleKey before they reach a
 * response.
 */
#include <limits>

#include "data/chest_records.h"
#include "data/globals.h"
#include "data/player_text.h"
#include "net/leaderboard_actions.h"
#include "server/clans.h"
#include "server/max_length.h"
#include "server/players.h"

// Clans: their members, their chat, and card donations.
namespace Server {

using namespace Net::Api;

namespace {

std::string OwnName(const RequestContext& context) {
  return context.Profile.Name.empty() ? DefaultPlayerName : context.Profile.Name;
}

// Returns a member's account key. `key` identifies the member to the player (see VisibleKey).
std::string FindMember(RequestContext& context, const ClanState& clan, const std::string& key) {
  // Compares visible keys, because that is the form in which the request names the member.
  for (const std::string& member : clan.Members) {
    if (FindVisibleKey(context, member) == key) return member;
  }
  // The member may have left since the player's game loaded the list, so the request counts as
  // outdated rather than invalid.
  throw OutdatedRequest("STR_MISSED_MEMBER");
}

void AnnounceInChat(RequestContext& context, ClanState& clan, const char* textId) {
  AddSystemMessage(context, clan, OwnName(context), textId);
}

// Players without an entry for the first arena count as having 0 trophies.
int TrophiesOf(const Usr::Data::UserInfo& player) {
  const int* trophies = player.LastKnownTrophies.Find(Db::Globals::FIRST_ARENA);
  return trophies ? *trophies : 0;
}

// Returns the members of the clan, sorted by trophies in descending order.
std::vector<Usr::Data::UserInfo> MembersOf(RequestContext& context, const ClanState& clan) {
  std::vector<Usr::Data::UserInfo> members;
  for (const std::string& member : clan.Members) {
    // Members whose player can't be found are skipped, so the result can be shorter than
    // clan.Members.
    auto info = FindPlayer(context, FindVisibleKey(context, member));
    if (!info) continue;
    info->ClanKey = clan.Key;  // FindPlayer doesn't set it for bots.
    if (IsBot(member)) info->IsOnline = IsBotOnline(clan, member, context.Now);
    members.push_back(std::move(*info));
  }
  // Being stable, the sort keeps members with equal trophies in the order of clan.Members.
  std::ranges::stable_sort(members, std::greater(), TrophiesOf);
  return members;
}

// Removes leading and trailing spaces, because phone keyboards add a space after each word. A password that consists
// only of spaces counts as none.
std::string NormalizePassword(const OptionalText& password) { return Usr::PlayerText::Trim(password.value_or("")); }

// Trims before checking the length, so surrounding spaces don't count towards the limit. An empty
// result means that the clan has no password.
std::string ReadPassword(const OptionalText& text) {
  std::string password = NormalizePassword(text);
  if (!Usr::PlayerText::IsValidText(password, MaxLength::ClanPassword))
    throw InvalidRequest("Invalid/The clan password is too long or contains invalid characters");
  return password;
}

// Accepts exactly "ClanFlag0" to "ClanFlag47". Whole names are compared, so "ClanFlag48" and
// "ClanFlag07" are both refused.
void CheckFlag(const std::string& icon) {
  constexpr int flagCount = 48;
  for (int i = 0; i < flagCount; i++) {
    if (icon == "ClanFlag" + std::to_string(i)) return;
  }
  throw InvalidRequest("Invalid/There is no clan flag \"" + icon + "\"");
}

void CreateClan(RequestContext& context, const CreateClanRequest& request, CreateClanResponse& response) {
  std::string name = Usr::PlayerText::Trim(request.Name);  // Phone keyboards add a space after each word.
  // One match is enough to know that the name is taken.
  bool isNameUsed = !FindClans(context, "name = lower(?) LIMIT 1", {name}).empty();
  // Only the first problem is reported. A taken name therefore shows up only if the name and the
  // description are valid.
  if (!context.Profile.ClanKey.empty()) response.CreateResult = "alreadyInClan";
  else if (!Usr::PlayerText::IsClanName(name)) response.CreateResult = "invalidClanName";
  else if (!Usr::PlayerText::IsValidText(request.Description, MaxLength::ClanDescription))
    response.CreateResult = "invalidClanDescription";
  else if (isNameUsed) response.CreateResult = "clanNameUsed";
  if (!response.CreateResult.empty()) return;
  CheckFlag(request.Icon);
  std::string password = ReadPassword(request.Password);
  // Payment comes after all checks of the request, so a refused name, flag or password costs
  // nothing.
  context.Pay({.Hard = context.Data.Globals.ClanCost});
  ClanState clan{.Key = "c" + NewKey(),
                 .Name = name,
                 .Icon = request.Icon,
                 .Description = request.Description,
                 .Password = password,
                 .Members = {context.Account.Key},
                 .Leader = context.Account.Key,
                 .NextBotJoin = context.Now + 20 * Second};
  UpdateOwnTrophies(context, clan);
  AnnounceInChat(context, clan, "STR_CLAN_CHAT_CREATED");
  // The clan must be stored before the profile refers to it, because RefreshClan clears a ClanKey
  // whose clan can't be read.
  WriteClan(context.Store, clan);
  context.Profile.ClanKey = clan.Key;
  context.Refresh();
  response.CreateResult = "ok";
}

// Returns the player's clan, for actions that only its leader may perform. Throws an OutdatedRequest if the player is
// no longer the leader.
ClanState RequireLedClan(RequestContext& context) {
  // Leadership is checked on the refreshed clan, not on what the player's game last showed.
  ClanState clan = RefreshOwnClan(context);
  if (clan.Leader != context.Account.Key) throw OutdatedRequest("STR_MISSED_LEADER");
  return clan;
}

void EditClan(RequestContext& context, const EditClanRequest& request, EditClanResponse& response) {
  ClanState clan = RequireLedClan(context);
  if (!Usr::PlayerText::IsValidText(request.Description, MaxLength::ClanDescription)) {
    response.EditResult = "invalidClanDescription";
    return;
  }
  CheckFlag(request.Icon);
  std::string password = ReadPassword(request.Password);
  response.EditResult = "ok";
  // Saving the dialog without changes succeeds for free. The password is already trimmed here, so
  // an added space at its end isn't a change either.
  if (clan.Icon == request.Icon && clan.Description == request.Description && clan.Password == password) return;
  context.Pay({.Hard = context.Data.Globals.ClanEditCost});
  clan.Icon = request.Icon;
  clan.Description = request.Description;
  clan.Password = password;
  // An edit adds no chat message, so the clan is marked as updated here, as AddClanVictory does
  // after counting a win.
  MarkUpdated(clan, context.Now);
  WriteClan(context.Store, clan);
}

void JoinClan(RequestContext& context, const JoinClanRequest& request, JoinClanResponse& response) {
  auto clan = ReadClan(context.Store, request.Key);
  if (!clan) throw OutdatedRequest("STR_MISSED_CLAN_GONE");
  if (!context.Profile.ClanKey.empty()) throw OutdatedRequest("STR_MISSED");
  bool isBanned = std::ranges::find(clan->Banned, context.Account.Key) != clan->Banned.end();
  // The order decides which reason the player sees: someone who is banned from a full clan is told
  // that it is full.
  if (int(clan->Members.size()) >= context.Data.Globals.ClanMemberLimit) response.JoinResult = "clanFull";
  else if (isBanned) response.JoinResult = "banned";
  else if (!clan->Password.empty() && clan->Password != NormalizePassword(request.Password))
    response.JoinResult = "wrongPassword";
  if (!response.JoinResult.empty()) return;
  clan->Members.push_back(context.Account.Key);
  UpdateOwnTrophies(context, *clan);
  AnnounceInChat(context, *clan, "STR_CLAN_CHAT_JOINED");
  // Let a bot welcome the player immediately. A later message would move the chat while the player is donating their
  // first card.
  ScheduleRemark(context, *clan, Bots::Welcome, /*minDelay*/ 0, /*maxDelay*/ 0);
  WriteClan(context.Store, *clan);
  context.Profile.ClanKey = clan->Key;
  context.Refresh();
  response.JoinResult = "ok";
}

void LeaveClan(RequestContext& context, const LeaveClanRequest&) {
  ClanState clan = RefreshOwnClan(context);
  AnnounceInChat(context, clan, "STR_CLAN_CHAT_LEFT");
  // Must come before RemoveMember saves the clan, so that the entry in ChestClaimedBy is saved
  // too. Without that entry, PostUnclaimedChests could send the same chest again when the next one
  // starts.
  SendUnclaimedChest(context, clan);
  RemoveMember(context, clan, context.Account.Key);  // This also saves the clan.
  context.Profile.ClanKey.clear();
}

void FindClan(RequestContext& context, const FindClanRequest& request, FindClanResponse& response) {
  // An upper limit of 0 or less means no limit. For example, MinTrophies 500 and MaxTrophies 0
  // search from 500 to 2147483647.
  auto formatUpperLimit = [](int limit) { return std::to_string(limit > 0 ? limit : std::numeric_limits<int>::max()); };
  // Only the search text is put in lower case here, so the query relies on the name column being
  // in lower case as well.
  response.Clans = FindClans(
      context,
      "instr(name, lower(?)) > 0 AND trophies BETWEEN ? AND ? AND members BETWEEN ? AND ? "
      "ORDER BY key LIMIT 50",
      {Usr::PlayerText::Trim(request.Query), std::to_string(request.MinTrophies), formatUpperLimit(request.MaxTrophies),
       std::to_string(request.MinSize), formatUpperLimit(request.MaxSize)});
}

void GetSuggestedClans(RequestContext& context, const GetSuggestedClansRequest&, GetSuggestedClansResponse& response) {
  // Suggests only clans that the player could join right away. With a member limit of 30, a clan
  // of 29 is included and a clan of 30 isn't.
  response.Clans = FindClans(context, "NOT has_password AND members < ? ORDER BY key LIMIT 50",
                             {std::to_string(context.Data.Globals.ClanMemberLimit)});
}

void GetClansLeaderboard(RequestContext& context, const GetClansLeaderboardRequest&,
                         GetClansLeaderboardResponse& response) {
  // There is nothing to filter, so "true" takes the place of the condition. Sorting by key as well
  // keeps clans with equal trophies in a fixed order.
  for (const ClanOverview& clan : FindClans(context, "true ORDER BY trophies DESC, key LIMIT 100"))
    response.Records.push_back({clan.Key, clan.Name, clan.Trophies, clan.MemberCount, clan.Icon});
}

void GetClanInfo(RequestContext& context, const GetClanInfoRequest& request, GetClanInfoResponse& response) {
  // Without the check for an empty key, a player without a clan who sends an empty key would seem
  // to ask for their own clan.
  bool isOwn = !request.Key.empty() && request.Key == context.Profile.ClanKey;
  // Only the player's own clan is refreshed. Other clans are shown as they were last saved.
  auto clan = isOwn ? RefreshOwnClan(context) : ReadClan(context.Store, request.Key);
  if (!clan) throw OutdatedRequest("STR_MISSED_CLAN_GONE");
  response.Clan = {.Key = clan->Key,
                   .Name = clan->Name,
                   .Icon = clan->Icon,
                   .Description = clan->Description,
                   .UsePassword = !clan->Password.empty(),
                   .Members = MembersOf(context, *clan)};
  // Other players only learn from UsePassword whether there is a password.
  if (clan->Leader == context.Account.Key) response.Clan.CurrentPassword = clan->Password;
  response.Clan.Leader = FindVisibleKey(context, clan->Leader);
  if (isOwn) response.Clan.ClanChest = BuildChestEvent(context, *clan);
}

void ClaimClanChest(RequestContext& context, const ClaimClanChestRequest&, ClaimClanChestResponse& response) {
  ClanState clan = RefreshOwnClan(context);
  // The tier belongs to context.Data, not to `clan`, so the pointer stays valid while the clan is
  // changed and saved.
  const Db::ClanChestTier* tier = FindClaimableTier(context, clan);
  if (!tier) throw OutdatedRequest("STR_MISSED_CLAN_CHEST");
  // PostUnclaimedChests skips the members listed here, so the chest isn't also sent to the
  // player's inbox later.
  clan.ChestClaimedBy.push_back(context.Account.Key);
  WriteClan(context.Store, clan);
  response.Reward = context.RollAndGiveReward(tier->ChestId);
  // The notice that the chest can be opened has served its purpose.
  RemoveChestNews(context.Account);
  context.CountForQuests(Tasks::getClanChest);
}

void GetClanChat(RequestContext& context, const GetClanChatRequest&, GetClanChatResponse& response) {
  ClanState clan = RefreshOwnClan(context);
  for (const ClanState::ChatMessage& stored : clan.Chat) {
    ClanChatMessage message{
        FindVisibleKey(context, stored.Sender), stored.Index, stored.Created, stored.Type, stored.Name, stored.Payload};
    // Replace the donors' keys, because account keys are secret.
    if (stored.Payload["receivedBy"].IsObject()) {
      // Only the outgoing message gets visible keys. The stored payload must keep the account
      // keys, because DonateCards uses them to look up what a player has already given.
      Json receivedBy = Json::Object();
      for (auto [donor, count] : stored.Payload["receivedBy"])
        receivedBy.Set(FindVisibleKey(context, std::string(donor)), Json(count));
      message.Payload.Set("receivedBy", std::move(receivedBy));
      // IsClosed is stored beside the payload, so it is copied into it for the game.
      message.Payload.Set("closed", stored.IsClosed);
    }
    response.Messages.push_back(std::move(message));
  }
  response.LastUpdateTimestamp = clan.LastUpdate;
}

void SendClanChatMessage(RequestContext& context, const SendClanChatMessageRequest& request) {
  if (Usr::PlayerText::IsBlank(request.Text) || !Usr::PlayerText::IsValidText(request.Text, MaxLength::ChatMessage))
    throw InvalidRequest("Invalid/The message is empty, too long or has more than one line");
  ClanState clan = RefreshOwnClan(context);
  AddChatMessage(context, clan, "plain_text", Json::Object({{"text", request.Text}}), context.Account.Key,
                 OwnName(context));
  bool shouldAnswer = context.Roll(1, 3) > 1;  // Bots answer two out of three messages.
  // The remark is scheduled in `clan`, so this has to happen before WriteClan.
  if (shouldAnswer) ScheduleRemark(context, clan, Bots::Answers, 5 * Second, 40 * Second);
  WriteClan(context.Store, clan);
}

void AssignClanRole(RequestContext& context, const AssignClanRoleRequest& request) {
  ClanState clan = RequireLedClan(context);
  // A clan has a single leader, so the previous one becomes an ordinary member. Other roles leave
  // the clan unchanged.
  if (request.Role == NameOf(Clan::Role::Leader)) clan.Leader = FindMember(context, clan, request.MemberKey);
  WriteClan(context.Store, clan);
}

void ResignClanRole(RequestContext& context, const ResignClanRoleRequest&) {
  ClanState clan = RefreshOwnClan(context);
  // Picks the first member other than the player. With members A, B and C, A hands over to B,
  // while B hands over to A.
  auto newLeader =
      std::ranges::find_if(clan.Members, [&](const std::string& member) { return member != context.Account.Key; });
  // Requests from players who aren't the leader are ignored, and so are those from a leader who is
  // the only member, because a clan must keep a leader.
  if (clan.Leader != context.Account.Key || newLeader == clan.Members.end()) return;
  clan.Leader = *newLeader;
  WriteClan(context.Store, clan);
}

void KickFromClan(RequestContext& context, const KickFromClanRequest& request) {
  ClanState clan = RequireLedClan(context);
  std::string member = FindMember(context, clan, request.Kick);
  // Can only be checked after FindMember, because the request contains a visible key and not an
  // account key.
  if (member == context.Account.Key) throw InvalidRequest("Invalid/Leaders can't kick themselves");
  auto reasons = EnumNames(KickFromClanRequest::KickReason());
  if (std::ranges::find(reasons, request.Reason) == reasons.end())
    throw InvalidRequest("Invalid/Unknown reason for kicking a member: \"" + request.Reason + "\"");
  // Only this reason bans the member. Those kicked for other reasons can join again, as JoinClan
  // checks nothing but this list.
  if (request.Reason == NameOf(KickFromClanRequest::KickReason::ABUSIVE)) clan.Banned.push_back(member);
  AddSystemMessage(context, clan, DisplayName(context, member), "STR_CLAN_CHAT_KICKED", request.Reason);
  RemoveMember(context, clan, member);  // This also saves the clan.
  // The kicked player's own account also refers to the clan, so it has to be updated separately.
  UpdateOtherAccount(context.Store, member, [&](Server::Account& kickedAccount) {
    kickedAccount.Profile.ClanKey.clear();
    PostClanNews(kickedAccount, context.Now, clan, "kicked", request.Reason);
  });
}

// ---------- Card requests and donations

void RequestCards(RequestContext& context, const RequestCardsRequest& request) {
  if (context.Profile.NextClanCardRequestTimeStamp > context.Now) throw OutdatedRequest("STR_MISSED_FREE");
  // Must come before RefreshOwnClan. Otherwise `clan` would still hold the old state of the
  // request, and WriteClan below would overwrite what closing it has saved.
  CloseOwnRequest(context);  // Sends the cards that were donated for the player's last request.
  ClanState clan = RefreshOwnClan(context);
  const std::string& rarity = FindRequested(context.Data.Units, request.Card).Rarity;
  const Db::ClanDonationDefinition& rules = FindRequested(context.Data.ClanDonations, rarity);
  if (rarity == "Epic" && !BuildChestEvent(context, clan).AllowsEpicRequests(context.Now, context.Data.Globals))
    throw OutdatedRequest("STR_MISSED");
  context.Profile.NextClanCardRequestTimeStamp = context.Now + rules.CooldownHours * Hour;
  context.Account.HasRequestedCards = true;
  context.Account.CardsRequestedAt = context.Now;
  // The limit is stored in the message, and DonateCards reads it from there, so an open request
  // keeps its limit even if the rules change.
  AddChatMessage(
      context, clan, "card_request",
      Json::Object(
          {{"cardRequested", request.Card}, {"receiveLimit", rules.RequestAmount}, {"receivedBy", Json::Object()}}),
      context.Account.Key, OwnName(context));
  WriteClan(context.Store, clan);
  context.CountForQuests(Tasks::requestCard);
}

void DonateCards(RequestContext& context, const DonateCardsRequest& request) {
  ClanState clan = RefreshOwnClan(context);
  // Searches by the stored Index, not by the position in the chat. The result is an iterator into
  // clan.Chat, so no message may be added or removed until its last use below.
  auto cardRequest = std::ranges::find(clan.Chat, request.MessageIndex, &ClanState::ChatMessage::Index);
  if (cardRequest == clan.Chat.end() || cardRequest->Type != "card_request" || cardRequest->IsClosed ||
      cardRequest->Sender == context.Account.Key)
    throw OutdatedRequest("STR_MISSED_REQUEST");
  std::string cardId = cardRequest->Payload["cardRequested"].Text();
  const std::string& rarity = context.Data.Units[cardId].Rarity;
  const Db::ClanDonationDefinition& rules = context.Data.ClanDonations[rarity];

  // Multiplying by an int64_t keeps the result from overflowing. A setting of 86400 gives
  // 86,400,000 milliseconds, but an int would already overflow at about 25 days.
  int64_t resetPeriod = context.Data.Globals.DailyDonationResetTimer * int64_t(1000);  // The setting is in seconds.
  // The period doesn't start at a fixed time of day, but with the first attempt after the previous
  // period has ended. With a period of 24 hours, an attempt at 18:00 keeps the count until 18:00
  // the next day.
  if (context.Now >= context.Profile.DailyDonationTimestamp + resetPeriod) {
    context.Profile.DailyDonationTimestamp = context.Now;
    context.Profile.DailyDonations.Clear();
  }
  // Donations are counted per rarity. The reference must be taken after Clear, which would remove
  // the entry it refers to.
  int& donatedToday = context.Profile.DailyDonations.GetOrAdd(rarity);
  // Null if the player hasn't given anything for this request yet.
  JsonView alreadyDonated = cardRequest->Payload["receivedBy"][context.Account.Key];
  auto* card = context.Profile.Cards.OwnedCards.Find(cardId);
  int limit = cardRequest->Payload["receiveLimit"].Int();
  if (ReceivedCards(*cardRequest) >= limit) throw OutdatedRequest("STR_MISSED_REQUEST");
  // The player needs a spare card, and cards that have reached their highest level can't be given.
  if (!card || card->Count < 1 || card->Level >= card->MaxLevel()) throw OutdatedRequest("STR_MISSED_PRICE");
  bool hasDonatedEnough = !alreadyDonated.IsNull() && alreadyDonated.Int() >= rules.DonationAmount;
  // Two limits apply: one per rarity and period, and one per request. With a DonationAmount of 2,
  // a third card for the same request is refused.
  if (donatedToday >= rules.DailyLimit || hasDonatedEnough) throw OutdatedRequest("STR_MISSED_GIVING");
  // Each call gives one card. The checks that can refuse the donation are all above, so a refused
  // one takes no card and doesn't count towards the limit.
  card->Count--;
  donatedToday++;
  AddDonation(clan, *cardRequest, context.Account.Key, context.Now);
  // Counts again, now including this card. With a limit of 10 and 9 cards received before, this
  // donation closes the request.
  if (ReceivedCards(*cardRequest) >= limit) CloseCardRequest(context, *cardRequest);
  ScheduleThanks(context, clan, cardRequest->Sender);
  WriteClan(context.Store, clan);
  context.GiveReward({.Soft = rules.RewardSC});
  // A donation counts for two kinds of quests: those for any card and those for cards of a certain
  // rarity.
  context.CountForQuests(Tasks::donateCard);
  context.CountForQuests(Tasks::donateCardsOfRarity, 1, {rarity});
}

}  // namespace

// The handlers above are local to this file, so a new one can only be reached once it is
// registered here.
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
