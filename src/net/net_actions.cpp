/*
 * Builds the requests of all action groups and passes them to the session's queue. A group
 * function, or the function pointer inside a Call object, fills in a request and calls
 * ActionGroup::Send, which hands it to the queue together with its handler and the current delay
 * flag. Finished battles are signed first: MushBattle writes the events as one text and computes
 * an HMAC of it, keyed with the tokens of the game database. The text has to stay the same to the
 * last character, or the signature changes.
 */
#include "net/net_actions.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>

#include "base/digest.h"
#include "base/text.h"
#include "engine/system/settings.h"
#include "net/account_actions.h"
#include "net/battle_actions.h"
#include "net/card_actions.h"
#include "net/clan_actions.h"
#include "net/event_actions.h"
#include "net/leaderboard_actions.h"
#include "net/server_queue.h"
#include "net/session.h"
#include "net/shop_actions.h"

namespace App::Net {

using namespace Api;

namespace {

// Lets the clan functions send an empty password as an unset value instead of as an empty text.
OptionalText TextOrNull(const std::string& text) { return text.empty() ? OptionalText() : text; }

// Appends a position in the format "2.500". Rounds it first to 7 significant digits and then to 3 decimal places, with
// halves rounded away from zero. The signatures of battle records depend on this format.
void AppendPosition(std::string& text, float position) {
  // NaN and infinity have no digits for the code below to read, so they count as zero.
  if (!std::isfinite(position)) {
    text += "0.000";
    return;
  }
  // Large enough without a terminator: the sign is removed by std::abs, and a float's exponent has
  // two digits, so the text has 12 characters. Its end is known only from `end`.
  char scientificText[16];  // For example "1.234567e+02".
  auto end = std::to_chars(scientificText, scientificText + sizeof scientificText, std::abs(position),
                           std::chars_format::scientific, 6)
                 .ptr;
  int exponent = 0;
  // The exponent's sign is at index 9. Skip a plus, because std::from_chars doesn't accept it.
  std::from_chars(scientificText + 9 + (scientificText[9] == '+'), end, exponent);
  // Joins the digit before the point and the six after it: "1.234567e+02" gives 1234567, with
  // exponent 2.
  int64_t mantissa = scientificText[0] - '0';
  for (int i = 2; i < 8; i++) mantissa = mantissa * 10 + (scientificText[i] - '0');

  // The position is mantissa * 10^(exponent - 6), so in thousandths it is mantissa * 10^(exponent - 3).
  for (; exponent > 3 && mantissa < 1'000'000'000'000'000; exponent--) mantissa *= 10;
  // Stays 1 for exponents of 3 or more. For 2.5 the mantissa is 2500000 and the exponent 0, so the
  // divisor becomes 1000 and the result is 2500 thousandths, written as "2.500".
  int64_t divisor = 1;
  // The limit prevents an overflow for tiny positions. It loses nothing, because a seven-digit
  // mantissa plus half of 100'000'000 is still less than the divisor and gives 0.
  for (int i = exponent; i < 3 && divisor < 100'000'000; i++) divisor *= 10;
  // Adding half the divisor rounds halves up, which is away from zero because the sign is handled
  // separately: 2.0005 gives (2000500 + 500) / 1000 = 2001.
  int64_t thousandths = (mantissa + divisor / 2) / divisor;
  // Tests the original position, so a small negative one keeps its sign after rounding to zero:
  // -0.0001 becomes "-0.000".
  if (position < 0) text += '-';
  text += std::to_string(thousandths / 1000);
  // For 1e30, the scaling loop stops at a mantissa of 10^15 with exponent 21. This writes
  // 1000000000000 followed by 18 zeros, and the decimals are zero.
  if (exponent > 3) text.append(size_t(exponent - 3), '0');  // Only if the position is too large for an int64_t.
  text += fmt::format(".{:03}", thousandths % 1000);
}

}  // namespace

// These templates are defined here because only this file instantiates them. Other files don't have to compile the code
// that writes requests.
template <class Request>
void ActionGroup::Send(Request request, ResponseHandler<typename Request::Response> onResponse) {
  // The delay flag is read at the time of sending, so DelayActions affects only the actions sent
  // after it.
  session.Queue->AcceptRequest(std::move(request), std::move(onResponse), session.Actions.isDelaying);
}

// Stores the code that creates the request as a plain function pointer, so callers of the header's
// operator() don't need the definition of Send. The lambda can't capture anything, which is why
// the group is passed as an argument.
template <class Request, auto... Fields>
Call<Request, Fields...>::Call(ActionGroup* group) : group(group) {
  send = [](ActionGroup& sender, const FieldType<Fields>&... values, Handler onResponse) {
    // Starts with the request's defaults. The fold expression then sets the members listed in
    // `Fields`, and the others stay as they are.
    Request request;
    ((request.*Fields = values), ...);
    sender.Send(std::move(request), std::move(onResponse));
  };
}

NetActions::NetActions(Session& session)
    : Accounts(std::make_unique<AccountActions>(session)),
      Battles(std::make_unique<BattleActions>(session)),
      Cards(std::make_unique<CardActions>(session)),
      Clans(std::make_unique<ClanActions>(session)),
      Events(std::make_unique<EventActions>(session)),
      Leaderboards(std::make_unique<LeaderboardActions>(session)),
      Shop(std::make_unique<ShopActions>(session)),
      session(session) {}

// Defined here because the header only declares the group classes, and std::unique_ptr needs their
// full definitions to delete them.
NetActions::~NetActions() = default;

// Ends the period started by DelayActions: the waiting requests are flushed, and later actions are
// sent without delay.
void NetActions::FlushActions() {
  session.Queue->FlushRequests();
  isDelaying = false;  // Set by DelayActions.
}

// Joins the tokens in their stored order without a separator. A different order would give a
// different key and so a different signature.
std::string NetActions::MushBattle(const Battle::MissionRecordData& record, const Db::Data& data) {
  return MushBattle(record, Extensions::JoinToString(data.Tokens, ""));
}

// `tokens` is the secret key for the signature: the concatenated tokens of the game database.
std::string NetActions::MushBattle(const Battle::MissionRecordData& record, const std::string& tokens) {
  // Each event adds its values in this fixed order. The event type and side are written as
  // numbers, so renumbering either enum changes the signatures.
  std::string message;
  for (const Battle::MissionRecordEvent& event : record.Events) {
    message += std::to_string(event.Entity);
    message += std::to_string(int(event.EventType));
    message += std::to_string(int(event.Side));
    message += std::to_string(event.Time);
    message += event.Value;
    AppendPosition(message, event.Pos);
  }
  return HmacSHA1::CreateToken(message, tokens);
}

void BattleActions::FinishMission(const std::string& levelId, bool pveCamp, Battle::MissionRecordData record,
                                  ResponseHandler<FinishMissionResponse> onResponse) {
  // Sign the record before it is moved into the request. Afterwards its events may be gone, and
  // the signature would cover an empty message.
  std::string signature = NetActions::MushBattle(record, *session.Data);
  Send(
      FinishMissionRequest{.LevelId = levelId, .Record = std::move(record), .BattleKey = signature, .PveCamp = pveCamp},
      onResponse);
}
// The unnamed bool has no effect on the request.
void BattleActions::FinishPvpMission(const std::string& arena, int64_t pvpMissionId, bool,
                                     Battle::MissionRecordData record,
                                     ResponseHandler<FinishPvpMissionResponse> onResponse) {
  std::string signature = NetActions::MushBattle(record, *session.Data);
  Send(
      FinishPvpMissionRequest{
          .Arena = arena, .Record = std::move(record), .PvpMissionId = pvpMissionId, .BattleKey = signature},
      onResponse);
}
// Only the Facebook flag differs from a default request.
void BattleActions::StartFacebookSyncPvpMission(ResponseHandler<StartSyncPvpMissionResponse> onResponse) {
  Send(StartSyncPvpMissionRequest{.Facebook = true}, onResponse);
}
void EventActions::FinishEventMission(const std::string& eventId, Battle::MissionRecordData record,
                                      ResponseHandler<FinishEventMissionResponse> onResponse) {
  std::string signature = NetActions::MushBattle(record, *session.Data);
  Send(FinishEventMissionRequest{.EventId = eventId, .Record = std::move(record), .BattleKey = signature}, onResponse);
}

void LeaderboardActions::GetLeagueLeaderboard(const std::string& arena, int league,
                                              ResponseHandler<GetLeaderboardResponse> onResponse) {
  // A league is chosen by its number within an arena, so both are sent along with the League type.
  Send(GetLeaderboardRequest{.Arena = arena, .Leaderboard = LeaderboardTypes::League, .League = league}, onResponse);
}
void LeaderboardActions::GetClansLeaderboard(LeaderboardTypes leaderboard,
                                             ResponseHandler<GetClansLeaderboardResponse> onResponse) {
  // This request holds the leaderboard as an int, so Clans is sent as 3.
  Send(GetClansLeaderboardRequest{.Leaderboard = int(leaderboard)}, onResponse);
}

void CardActions::UpdateTeam(const std::vector<std::vector<std::string>>& teams, int teamIndex,
                             EmptyResponseHandler onResponse) {
  // Teams stays unset if the caller passes no teams, which is different from sending an empty
  // list.
  UpdateTeamRequest request{.TeamIndex = teamIndex};
  if (!teams.empty()) request.Teams.emplace();
  for (const auto& team : teams) {
    // Also adds a list for a team without cards, so that the positions of the later teams still
    // match `teamIndex`.
    auto& slots = request.Teams->emplace_back();
    for (size_t i = 0; i < team.size(); i++) {
      // Leaves out empty slots but keeps the original index: {"a", "", "b"} sends "a" in slot 0
      // and "b" in slot 2.
      if (!team[i].empty()) slots.push_back({team[i], int(i)});
    }
  }
  Send(std::move(request), onResponse);
}

// The second parameter, `inbox`, has no effect: the request has no such option.
void AccountActions::ApplyCheat(bool unlockContent, bool /*inbox*/, EmptyResponseHandler onResponse) {
  const Engine::Settings& settings = session.Services.DataSaver;
  // Distinguishes a missing setting, which is sent as unset, from one that was saved as an empty
  // text.
  auto savedText = [&](const char* key) {
    return settings.HasKey(key) ? OptionalText(settings.GetString(key)) : OptionalText();
  };
  Send(ApplyCheatRequest{.UnlockContent = unlockContent,
                         .TestMissionParty = savedText("TestMissionParty"),
                         .TestMissionId = savedText("cheatMissionId"),
                         .TestUnitStars = settings.GetInt("cheatUnitStars")},
       onResponse);
}

void ShopActions::BuyItems(const ShopItemList& itemList, EmptyResponseHandler onResponse) {
  // The list carries its own shop, so the items and the shop they are bought from can't be mixed
  // up by the caller.
  Send(BuyItemsRequest{.Items = itemList.Order, .Shop = itemList.Shop}, onResponse);
}

void ClanActions::CreateClan(const std::string& clanName, const std::string& description, const std::string& icon,
                             const std::string& password, ResponseHandler<CreateClanResponse> onResponse) {
  // An empty password is sent as unset, as in EditClan and JoinClan.
  Send(CreateClanRequest{.Name = clanName, .Icon = icon, .Description = description, .Password = TextOrNull(password)},
       onResponse);
}
void ClanActions::EditClan(const std::string& description, const std::string& icon, const std::string& password,
                           ResponseHandler<EditClanResponse> onResponse) {
  Send(EditClanRequest{.Icon = icon, .Description = description, .Password = TextOrNull(password)}, onResponse);
}
void ClanActions::JoinClan(const std::string& clanKey, const std::string& password,
                           ResponseHandler<JoinClanResponse> onResponse) {
  Send(JoinClanRequest{.Key = clanKey, .Password = TextOrNull(password)}, onResponse);
}
void ClanActions::AssignClanRole(const std::string& memberKey, Clan::Role role, EmptyResponseHandler onResponse) {
  // The role is sent as its enumerator's name, so renaming an enumerator changes the request.
  Send(AssignClanRoleRequest{.MemberKey = memberKey, .Role = std::string(NameOf(role))}, onResponse);
}

void AccountActions::FacebookLogin(const std::string& accountId, const std::string& accessToken,
                                   ResponseHandler<ExternalAccountLoginResponse> onResponse) {
  // Leaves Overwrite at its default, so the request doesn't carry the caller's decision. The
  // overload below sends an explicit one.
  Send(FacebookLoginRequest{.AccountId = accountId, .AccessToken = accessToken}, onResponse);
}
void AccountActions::FacebookLogin(const std::string& accountId, const std::string& accessToken, bool overwrite,
                                   ResponseHandler<ExternalAccountLoginResponse> onResponse) {
  // Overwrite is a text in this request, so the flag is written as "True" or "False" and not as a
  // JSON boolean.
  Send(
      FacebookLoginRequest{
          .AccountId = accountId, .AccessToken = accessToken, .Overwrite = overwrite ? "True" : "False"},
      onResponse);
}
void AccountActions::SocialPlatformLogin(const std::string& accountType, const std::string& accountId,
                                         ResponseHandler<ExternalAccountLoginResponse> onResponse) {
  // As with FacebookLogin, this overload leaves Overwrite at its default and the next one sets it.
  // The account type is an ordinary text chosen by the caller.
  Send(ExternalAccountLoginRequest{.AccountType = accountType, .AccountId = accountId}, onResponse);
}
void AccountActions::SocialPlatformLogin(const std::string& accountType, const std::string& accountId, bool overwrite,
                                         ResponseHandler<ExternalAccountLoginResponse> onResponse) {
  Send(
      ExternalAccountLoginRequest{
          .AccountType = accountType, .AccountId = accountId, .Overwrite = overwrite ? "True" : "False"},
      onResponse);
}

}  // namespace App::Net
