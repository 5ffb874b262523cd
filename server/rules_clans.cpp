/*
 * Answers the requests about clans: founding, editing, finding, joining and leaving them, their
 * chat and chest, and the cards that members ask for and give. A clan is stored apart from its
 * players, so a handler reads a ClanState, changes that copy and has to store it again, mostly
 * with WriteClan. The player's side is the ClanKey in the profile, which must change together with
 * the list of members. Answers name members by public keys, while the stored clan holds account
 * keys. Some failures are reported as a result in the answer, others are thrown.
 */
#include <limits>

#include "data/chest_records.h"
#include "data/globals.h"
#include "data/writing.h"
#include "net/leaderboard_actions.h"
#include "server/clans.h"
#include "server/longest.h"
#include "server/players.h"

// Clans: who is in them, what they say, and the cards that they give each other.
namespace Server {

using namespace Net::Api;

namespace {

std::string OwnName(const Turn& turn) { return turn.Profile.Name.empty() ? Nameless : turn.Profile.Name; }

// Members are known to each other by their public keys; here by their own ones.
std::string MemberNamed(Turn& turn, const ClanState& clan, const std::string& key) {
  // The public key of each member is worked out and compared until one fits. None fits if the
  // member has left meanwhile.
  for (const std::string& member : clan.Members) {
    if (PublicKey(turn, member) == key) return member;
  }
  throw Missed("STR_MISSED_MEMBER");
}

void Announce(Turn& turn, ClanState& clan, const char* textId) { AnnounceNewsOf(turn, clan, OwnName(turn), textId); }

int TrophiesOf(const Usr::Data::UserInfo& player) {
  // Only the first arena counts here, and a player without trophies there has 0.
  const int* trophies = player.LastKnownTrophies.Find(Db::Globals::FIRST_ARENA);
  return trophies ? *trophies : 0;
}

// The best first.
std::vector<Usr::Data::UserInfo> MembersOf(Turn& turn, const ClanState& clan) {
  std::vector<Usr::Data::UserInfo> members;
  for (const std::string& member : clan.Members) {
    auto info = turn.Faces->Of(turn, PublicKey(turn, member));
    // Members about whom nothing is found are left out, so the list can be shorter than
    // clan.Members.
    if (!info) continue;
    info->ClanKey = clan.Key;
    // Made-up members have no phone that could be online, so the clan decides whether they seem
    // awake.
    if (IsMadeUp(member)) info->IsOnline = IsAwake(clan, member, turn.Now);
    members.push_back(std::move(*info));
  }
  // Stable, so members with equal trophies keep their order in the clan.
  std::ranges::stable_sort(members, std::greater(), TrophiesOf);
  return members;
}

// Phones write a blank behind each word, and one of blanks alone is none.
std::string Typed(const MaybeText& password) { return Usr::Writing::WithoutOuterBlanks(password.value_or("")); }

std::string ReadPassword(const MaybeText& text) {
  // JoinClan trims what is typed in the same way, so a blank at the end can't make the right
  // password fail.
  std::string password = Typed(text);
  if (!Usr::Writing::IsFine(password, Longest::ClanPassword)) throw Refusal("Invalid/No such password is possible");
  return password;
}

void CheckFlag(const std::string& icon) {
  // Allows ClanFlag0 to ClanFlag47. Whole names are compared, so "ClanFlag07" is refused.
  constexpr int flags = 48;
  for (int i = 0; i < flags; i++) {
    if (icon == "ClanFlag" + std::to_string(i)) return;
  }
  throw Refusal("Invalid/There is no flag \"" + icon + "\"");
}

void CreateClan(Turn& turn, const CreateClanRequest& ask, CreateClanResponse& answer) {
  std::string name = Usr::Writing::WithoutOuterBlanks(ask.Name);  // Phones write one behind each word.
  bool isNameUsed = !FindClans(turn, "name = lower(?) LIMIT 1", {name}).empty();
  // The first reason that applies is the one reported: a player who is in a clan already hears
  // that, even if the name is used as well.
  if (!turn.Profile.ClanKey.empty()) answer.CreateResult = "alreadyInClan";
  else if (!Usr::Writing::IsClanName(name)) answer.CreateResult = "invalidClanName";
  else if (!Usr::Writing::IsFine(ask.Description, Longest::ClanDescription))
    answer.CreateResult = "invalidClanDescription";
  else if (isNameUsed) answer.CreateResult = "clanNameUsed";
  if (!answer.CreateResult.empty()) return;
  // The flag and the password can still refuse the request, so both are checked before the price
  // is paid.
  CheckFlag(ask.Icon);
  std::string password = ReadPassword(ask.Password);
  turn.Pay({.Hard = turn.Data.Globals.ClanCost});
  ClanState clan{.Key = "c" + NewKey(),
                 .Name = name,
                 .Icon = ask.Icon,
                 .Description = ask.Description,
                 .Password = password,
                 .Members = {turn.Account.Key},
                 .Leader = turn.Account.Key,
                 .NextNewcomer = turn.Now + 20 * Second};
  // This and the announcement change the local clan, so they must come before WriteClan or they
  // would be lost.
  CountOwnTrophies(turn, clan);
  Announce(turn, clan, "STR_CLAN_CHAT_CREATED");
  WriteClan(turn.Store, clan);
  turn.Profile.ClanKey = clan.Key;
  turn.Renew();
  answer.CreateResult = "ok";
}

// For what only its leader may do. Somebody else may lead it by now.
ClanState LedClan(Turn& turn) {
  // Returns a copy. Changes made to it count only once it is written.
  ClanState clan = OwnClan(turn);
  if (clan.Leader != turn.Account.Key) throw Missed("STR_MISSED_LEADER");
  return clan;
}

void EditClan(Turn& turn, const EditClanRequest& ask, EditClanResponse& answer) {
  ClanState clan = LedClan(turn);
  if (!Usr::Writing::IsFine(ask.Description, Longest::ClanDescription)) {
    answer.EditResult = "invalidClanDescription";
    return;
  }
  CheckFlag(ask.Icon);
  std::string password = ReadPassword(ask.Password);
  answer.EditResult = "ok";
  // Saving without a change is answered with "ok" too, but costs nothing.
  if (clan.Icon == ask.Icon && clan.Description == ask.Description && clan.Password == password) return;
  turn.Pay({.Hard = turn.Data.Globals.ClanEditCost});
  clan.Icon = ask.Icon;
  clan.Description = ask.Description;
  clan.Password = password;
  Freshen(clan, turn.Now);
  WriteClan(turn.Store, clan);
}

void JoinClan(Turn& turn, const JoinClanRequest& ask, JoinClanResponse& answer) {
  auto clan = ReadClan(turn.Store, ask.Key);
  if (!clan) throw Missed("STR_MISSED_CLAN_GONE");
  if (!turn.Profile.ClanKey.empty()) throw Missed("STR_MISSED");
  bool isBanned = std::ranges::find(clan->Banned, turn.Account.Key) != clan->Banned.end();
  // A full clan is reported before a ban, and a ban before a wrong password. A clan without a
  // password ignores whatever was typed.
  if (int(clan->Members.size()) >= turn.Data.Globals.ClanMemberLimit) answer.JoinResult = "clanFull";
  else if (isBanned) answer.JoinResult = "banned";
  else if (!clan->Password.empty() && clan->Password != Typed(ask.Password)) answer.JoinResult = "wrongPassword";
  if (!answer.JoinResult.empty()) return;
  clan->Members.push_back(turn.Account.Key);
  CountOwnTrophies(turn, *clan);
  Announce(turn, *clan, "STR_CLAN_CHAT_JOINED");
  PlanRemark(turn, *clan, People::Welcome, 0, 0);  // Later it would move the chat while they give their first card.
  WriteClan(turn.Store, *clan);
  turn.Profile.ClanKey = clan->Key;
  turn.Renew();
  answer.JoinResult = "ok";
}

void LeaveClan(Turn& turn, const LeaveClanRequest&) {
  ClanState clan = OwnClan(turn);
  // The news and the waiting chest are dealt with while the player is still in the list. Leave
  // gets the clan last, and no WriteClan follows it, here or in KickFromClan.
  Announce(turn, clan, "STR_CLAN_CHAT_LEFT");
  SendWaitingChest(turn, clan);
  Leave(turn, clan, turn.Account.Key);
  turn.Profile.ClanKey.clear();
}

void FindClan(Turn& turn, const FindClanRequest& ask, FindClanResponse& answer) {
  // A limit of 0 or less means none, so the largest int takes its place.
  auto most = [](int wanted) { return std::to_string(wanted > 0 ? wanted : std::numeric_limits<int>::max()); };
  // The values fill the question marks in order: text, least and most trophies, least and most
  // members. The text may stand anywhere in the name, and its case doesn't matter because it is
  // lowered like the names.
  answer.Clans = FindClans(turn,
                           "instr(name, lower(?)) > 0 AND trophies BETWEEN ? AND ? AND members BETWEEN ? AND ? "
                           "ORDER BY key LIMIT 50",
                           {Usr::Writing::WithoutOuterBlanks(ask.Query), std::to_string(ask.MinTrophies),
                            most(ask.MaxTrophies), std::to_string(ask.MinSize), most(ask.MaxSize)});
}

void GetSuggestedClans(Turn& turn, const GetSuggestedClansRequest&, GetSuggestedClansResponse& answer) {
  // Offers only clans that can be entered at once: without a password and with room for one more.
  answer.Clans = FindClans(turn, "NOT has_password AND members < ? ORDER BY key LIMIT 50",
                           {std::to_string(turn.Data.Globals.ClanMemberLimit)});
}

void GetClansLeaderboard(Turn& turn, const GetClansLeaderboardRequest&, GetClansLeaderboardResponse& answer) {
  // The key decides between equal trophies, so their order doesn't change from one request to the
  // next.
  for (const ClanOverview& clan : FindClans(turn, "true ORDER BY trophies DESC, key LIMIT 100"))
    answer.Records.push_back({clan.Key, clan.Name, clan.Trophies, clan.MemberCount, clan.Icon});
}

void GetClanInfo(Turn& turn, const GetClanInfoRequest& ask, GetClanInfoResponse& answer) {
  bool isOwn = !ask.Key.empty() && ask.Key == turn.Profile.ClanKey;
  // The player's own clan comes from OwnClan and any other straight from the store, where it may
  // be gone.
  auto clan = isOwn ? OwnClan(turn) : ReadClan(turn.Store, ask.Key);
  if (!clan) throw Missed("STR_MISSED_CLAN_GONE");
  answer.Clan = {.Key = clan->Key,
                 .Name = clan->Name,
                 .Icon = clan->Icon,
                 .Description = clan->Description,
                 .UsePassword = !clan->Password.empty(),
                 .Members = MembersOf(turn, *clan)};
  // The password itself goes to the leader alone. Others learn from UsePassword that there is one.
  if (clan->Leader == turn.Account.Key) answer.Clan.CurrentPassword = clan->Password;
  answer.Clan.Leader = PublicKey(turn, clan->Leader);
  if (isOwn) answer.Clan.ClanChest = ChestFor(turn, *clan);
}

void ClaimClanChest(Turn& turn, const ClaimClanChestRequest&, ClaimClanChestResponse& answer) {
  ClanState clan = OwnClan(turn);
  const Db::ClanChestTier* reached = ChestToClaim(turn, clan);
  if (!reached) throw Missed("STR_MISSED_CLAN_CHEST");
  // The claim is noted and stored before the chest is unpacked, so the clan knows of it when the
  // next claim comes.
  clan.ChestClaimed.push_back(turn.Account.Key);
  WriteClan(turn.Store, clan);
  answer.Reward = turn.UnpackAndGive(reached->ChestId);
  ForgetChestNews(turn.Account);
  turn.Count(Tasks::getClanChest);
}

void GetClanChat(Turn& turn, const GetClanChatRequest&, GetClanChatResponse& answer) {
  ClanState clan = OwnClan(turn);
  for (const ClanState::Line& line : clan.Chat) {
    ClanChatMessage message{PublicKey(turn, line.Sender), line.Index, line.Created, line.Type, line.Name, line.Payload};
    // Lines with this object are requests for cards. Its entries are named by the donors' account
    // keys, so it is built anew with public keys before it goes out.
    if (line.Payload["receivedBy"].IsObject()) {
      Json receivedBy = Json::Object();
      for (auto [donor, count] : line.Payload["receivedBy"])
        receivedBy.Set(PublicKey(turn, std::string(donor)), Json(count));
      message.Payload.Set("receivedBy", std::move(receivedBy));
      message.Payload.Set("closed", line.IsSettled);
    }
    answer.Messages.push_back(std::move(message));
  }
  answer.LastUpdateTimestamp = clan.LastUpdate;
}

void SendClanChatMessage(Turn& turn, const SendClanChatMessageRequest& ask) {
  if (Usr::Writing::IsBlank(ask.Text) || !Usr::Writing::IsFine(ask.Text, Longest::ChatMessage))
    throw Refusal("Invalid/The message is empty, too long or has more than one line");
  ClanState clan = OwnClan(turn);
  Say(turn, clan, "plain_text", Json::Object({{"text", ask.Text}}), turn.Account.Key, OwnName(turn));
  // A roll of 1 plans no answer, 2 or 3 plans one. It must happen before WriteClan, which stores
  // the message and the plan together.
  if (turn.Roll(1, 3) > 1) PlanRemark(turn, clan, People::Answers, 5 * Second, 40 * Second);
  WriteClan(turn.Store, clan);
}

void AssignClanRole(Turn& turn, const AssignClanRoleRequest& ask) {
  ClanState clan = LedClan(turn);
  // Only the role of leader changes anything. A clan has one Leader field, so naming a new one
  // ends the old leader's role, though they remain a member.
  if (ask.Role == NameOf(Clan::Role::Leader)) clan.Leader = MemberNamed(turn, clan, ask.MemberKey);
  WriteClan(turn.Store, clan);
}

void ResignClanRole(Turn& turn, const ResignClanRoleRequest&) {
  ClanState clan = OwnClan(turn);
  // The first other member in the list takes over. A leader who is alone stays leader, and the
  // request ends quietly.
  auto next = std::ranges::find_if(clan.Members, [&](const std::string& member) { return member != turn.Account.Key; });
  if (clan.Leader != turn.Account.Key || next == clan.Members.end()) return;
  clan.Leader = *next;
  WriteClan(turn.Store, clan);
}

void KickFromClan(Turn& turn, const KickFromClanRequest& ask) {
  ClanState clan = LedClan(turn);
  std::string member = MemberNamed(turn, clan, ask.Kick);
  if (member == turn.Account.Key) throw Refusal("Invalid/Leaders leave by themselves");
  auto reasons = EnumNames(KickFromClanRequest::KickReason());
  if (std::ranges::find(reasons, ask.Reason) == reasons.end())
    throw Refusal("Invalid/There is no reason \"" + ask.Reason + "\"");
  // Only this reason keeps the member out for good, since JoinClan looks into Banned. After any
  // other they may join again.
  if (ask.Reason == NameOf(KickFromClanRequest::KickReason::ABUSIVE)) clan.Banned.push_back(member);
  AnnounceNewsOf(turn, clan, ShownName(turn, member), "STR_CLAN_CHAT_KICKED", ask.Reason);
  Leave(turn, clan, member);
  // The Turn holds the account of the leader, so the member's own account is changed separately.
  // Otherwise their profile would still name this clan.
  ChangeOther(turn.Store, member, [&](Server::Account& other) {
    other.Profile.ClanKey.clear();
    PostClanNews(other, turn.Now, clan, "kicked", ask.Reason);
  });
}

// Cards that members ask for and give.

void RequestCards(Turn& turn, const RequestCardsRequest& ask) {
  if (turn.Profile.NextClanCardRequestTimeStamp > turn.Now) throw Missed("STR_MISSED_FREE");
  // Has to come before the clan is read: a copy taken earlier would overwrite, when written below,
  // whatever this stores.
  SettleOwnRequest(turn);
  ClanState clan = OwnClan(turn);
  const std::string& rarity = turn.Data.Units[ask.Card].Rarity;
  const Db::ClanDonationDefinition& rules = turn.Data.ClanDonations[rarity];
  // Epic cards can be asked for only while the clan chest allows it. Other rarities skip this
  // check.
  if (rarity == "Epic" && !ChestFor(turn, clan).AllowsEpicRequests(turn.Now, turn.Data.Globals))
    throw Missed("STR_MISSED");
  turn.Profile.NextClanCardRequestTimeStamp = turn.Now + rules.CooldownHours * Hour;
  turn.Account.HasRequestedCards = true;
  turn.Account.CardsAskedAt = turn.Now;
  // DonateCards reads these fields again: receivedBy starts empty and gets an entry for each
  // donor, and receiveLimit is fixed now, so later rules don't change an open request.
  Say(turn, clan, "card_request",
      Json::Object(
          {{"cardRequested", ask.Card}, {"receiveLimit", rules.RequestAmount}, {"receivedBy", Json::Object()}}),
      turn.Account.Key, OwnName(turn));
  WriteClan(turn.Store, clan);
  turn.Count(Tasks::requestCard);
}

void DonateCards(Turn& turn, const DonateCardsRequest& ask) {
  ClanState clan = OwnClan(turn);
  auto line = std::ranges::find(clan.Chat, ask.MessageIndex, &ClanState::Line::Index);
  // A request can't be served once it is settled, nor by the player who made it.
  if (line == clan.Chat.end() || line->Type != "card_request" || line->IsSettled || line->Sender == turn.Account.Key)
    throw Missed("STR_MISSED_REQUEST");
  std::string id = line->Payload["cardRequested"].Text();
  const std::string& rarity = turn.Data.Units[id].Rarity;
  const Db::ClanDonationDefinition& rules = turn.Data.ClanDonations[rarity];

  // A timer of 86400 gives a window of 86,400,000. The 64-bit factor keeps longer timers from
  // overflowing an int.
  int64_t window = turn.Data.Globals.DailyDonationResetTimer * int64_t(1000);
  // The window starts with the first try after the last one ran out, not at a fixed hour, and the
  // counts of all rarities are cleared together.
  if (turn.Now >= turn.Profile.DailyDonationTimestamp + window) {
    turn.Profile.DailyDonationTimestamp = turn.Now;
    turn.Profile.DailyDonations.Clear();
  }
  // Taken after the clearing above, which would leave an earlier reference pointing at nothing.
  int& today = turn.Profile.DailyDonations.Make(rarity);
  JsonView given = line->Payload["receivedBy"][turn.Account.Key];
  auto* card = turn.Profile.Cards.OwnedCards.Find(id);
  int limit = line->Payload["receiveLimit"].Int();
  if (ReceivedCards(*line) >= limit) throw Missed("STR_MISSED_REQUEST");
  if (!card || card->Count < 1 || card->Level >= card->MaxLevel()) throw Missed("STR_MISSED_PRICE");
  // Two limits apply: gifts of this rarity in the window, and gifts of this player to this
  // request. With a DonationAmount of 2, a player who gave 1 may give another, but not a third.
  // Nothing is recorded yet for a first gift.
  if (today >= rules.DailyLimit || (!given.IsNull() && given.Int() >= rules.DonationAmount))
    throw Missed("STR_MISSED_GIVING");
  card->Count--;
  today++;
  GiveToRequest(clan, *line, turn.Account.Key, turn.Now);
  // Counted again after the gift: with a limit of 10 and 9 received, this card is the tenth and
  // settles the request.
  if (ReceivedCards(*line) >= limit) SettleRequest(turn, *line);
  PlanThanks(turn, clan, line->Sender);
  WriteClan(turn.Store, clan);
  // The coins are for a single card, as each call gives exactly one.
  turn.Give({.Soft = rules.RewardSC});
  turn.Count(Tasks::donateCard);
  turn.Count(Tasks::donateCardsOfRarity, 1, {rarity});
}

}  // namespace

// Links the clan requests to their handlers, which can't be called by name from outside this unit.
void Rules::AddClans() {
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
