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

OptionalText TextOrNull(const std::string& text) { return text.empty() ? OptionalText() : text; }

// Appends a position such as "2.500". It is first rounded to 7 digits and then to three decimals, halves away from
// zero. The signatures of battle records depend on this format.
void AppendPosition(std::string& text, float position) {
  if (!std::isfinite(position)) {
    text += "0.000";
    return;
  }
  char digits[16];  // For example "1.234567e+02".
  auto end = std::to_chars(digits, digits + sizeof digits, std::abs(position), std::chars_format::scientific, 6).ptr;
  int exponent = 0;
  std::from_chars(digits + 9 + (digits[9] == '+'), end, exponent);
  int64_t number = digits[0] - '0';
  for (int i = 2; i < 8; i++) number = number * 10 + (digits[i] - '0');

  // The position is now number * 10^(exponent - 6), so in thousandths it is number * 10^(exponent - 3).
  for (; exponent > 3 && number < 1'000'000'000'000'000; exponent--) number *= 10;
  int64_t unit = 1;
  for (int i = exponent; i < 3 && unit < 100'000'000; i++) unit *= 10;
  int64_t thousandths = (number + unit / 2) / unit;
  text += fmt::format("{}{}{:0>{}}.{:03}", position < 0 ? "-" : "", thousandths / 1000, "", std::max(exponent - 3, 0),
                      thousandths % 1000);
}

}  // namespace

// These templates are defined here because only this file instantiates them. Other files don't have to compile the code
// that writes requests.
template <class Request>
void ActionGroup::Send(Request request, ResponseHandler<typename Request::Response> response) {
  session.Queue->AcceptRequest(std::move(request), std::move(response), session.Actions.isDelaying);
}

template <class Request, auto... Fields>
Call<Request, Fields...>::Call(ActionGroup* group) : group(group) {
  send = [](ActionGroup& to, const FieldType<Fields>&... values, Handler onResponse) {
    Request request;
    ((request.*Fields = values), ...);
    to.Send(std::move(request), std::move(onResponse));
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

NetActions::~NetActions() = default;

void NetActions::FlushActions() {
  session.Queue->FlushRequests();
  isDelaying = false;
}

std::string NetActions::MushBattle(const Battle::MissionRecordData& record, const Db::Data& data) {
  return MushBattle(record, Extensions::JoinToString(data.Tokens, ""));
}

std::string NetActions::MushBattle(const Battle::MissionRecordData& record, const std::string& tokens) {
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
                                  ResponseHandler<FinishMissionResponse> response) {
  std::string key = NetActions::MushBattle(record, *session.Data);
  Send(FinishMissionRequest{.LevelId = levelId, .Record = std::move(record), .BattleKey = key, .PveCamp = pveCamp},
       response);
}
void BattleActions::FinishPvpMission(const std::string& arena, int64_t pvpMissionId, bool,
                                     Battle::MissionRecordData record,
                                     ResponseHandler<FinishPvpMissionResponse> response) {
  std::string key = NetActions::MushBattle(record, *session.Data);
  Send(
      FinishPvpMissionRequest{
          .Arena = arena, .Record = std::move(record), .PvpMissionId = pvpMissionId, .BattleKey = key},
      response);
}
void BattleActions::StartFacebookSyncPvpMission(ResponseHandler<StartSyncPvpMissionResponse> response) {
  Send(StartSyncPvpMissionRequest{.Facebook = true}, response);
}
void EventActions::FinishEventMission(const std::string& eventId, Battle::MissionRecordData record,
                                      ResponseHandler<FinishEventMissionResponse> response) {
  std::string key = NetActions::MushBattle(record, *session.Data);
  Send(FinishEventMissionRequest{.EventId = eventId, .Record = std::move(record), .BattleKey = key}, response);
}

void LeaderboardActions::GetLeagueLeaderboard(const std::string& arena, int league,
                                              ResponseHandler<GetLeaderboardResponse> response) {
  Send(GetLeaderboardRequest{.Arena = arena, .Leaderboard = LeaderboardTypes::League, .League = league}, response);
}
void LeaderboardActions::GetClansLeaderboard(LeaderboardTypes leaderboard,
                                             ResponseHandler<GetClansLeaderboardResponse> response) {
  Send(GetClansLeaderboardRequest{.Leaderboard = int(leaderboard)}, response);
}

void CardActions::UpdateTeam(const std::vector<std::vector<std::string>>& teams, int teamIndex,
                             EmptyResponseHandler response) {
  UpdateTeamRequest request{.TeamIndex = teamIndex};
  if (!teams.empty()) request.Teams.emplace();
  for (const auto& team : teams) {
    auto& slots = request.Teams->emplace_back();
    for (size_t i = 0; i < team.size(); i++) {
      if (!team[i].empty()) slots.push_back({team[i], int(i)});
    }
  }
  Send(std::move(request), response);
}
void AccountActions::ApplyCheat(bool content, bool, EmptyResponseHandler response) {
  const Engine::Settings& saved = session.Services.DataSaver;
  auto text = [&](const char* key) { return saved.HasKey(key) ? OptionalText(saved.GetString(key)) : OptionalText(); };
  Send(ApplyCheatRequest{.UnlockContent = content,
                         .TestMissionParty = text("TestMissionParty"),
                         .TestMissionId = text("cheatMissionId"),
                         .TestUnitStars = saved.GetInt("cheatUnitStars")},
       response);
}

void ShopActions::BuyItems(const ShopItemList& itemList, EmptyResponseHandler response) {
  Send(BuyItemsRequest{.Items = itemList.Order, .Shop = itemList.Shop}, response);
}

void ClanActions::CreateClan(const std::string& clanName, const std::string& description, const std::string& icon,
                             const std::string& password, ResponseHandler<CreateClanResponse> response) {
  Send(CreateClanRequest{.Name = clanName, .Icon = icon, .Description = description, .Password = TextOrNull(password)},
       response);
}
void ClanActions::EditClan(const std::string& description, const std::string& icon, const std::string& password,
                           ResponseHandler<EditClanResponse> response) {
  Send(EditClanRequest{.Icon = icon, .Description = description, .Password = TextOrNull(password)}, response);
}
void ClanActions::JoinClan(const std::string& clanKey, const std::string& password,
                           ResponseHandler<JoinClanResponse> response) {
  Send(JoinClanRequest{.Key = clanKey, .Password = TextOrNull(password)}, response);
}
void ClanActions::AssignClanRole(const std::string& memberKey, Clan::Role role, EmptyResponseHandler response) {
  Send(AssignClanRoleRequest{.MemberKey = memberKey, .Role = std::string(NameOf(role))}, response);
}

void AccountActions::FacebookLogin(const std::string& accountId, const std::string& accessToken,
                                   ResponseHandler<ExternalAccountLoginResponse> response) {
  Send(FacebookLoginRequest{.AccountId = accountId, .AccessToken = accessToken}, response);
}
void AccountActions::FacebookLogin(const std::string& accountId, const std::string& accessToken, bool overwrite,
                                   ResponseHandler<ExternalAccountLoginResponse> response) {
  Send(
      FacebookLoginRequest{
          .AccountId = accountId, .AccessToken = accessToken, .Overwrite = overwrite ? "True" : "False"},
      response);
}
void AccountActions::SocialPlatformLogin(const std::string& accountType, const std::string& accountId,
                                         ResponseHandler<ExternalAccountLoginResponse> response) {
  Send(ExternalAccountLoginRequest{.AccountType = accountType, .AccountId = accountId}, response);
}
void AccountActions::SocialPlatformLogin(const std::string& accountType, const std::string& accountId, bool overwrite,
                                         ResponseHandler<ExternalAccountLoginResponse> response) {
  Send(
      ExternalAccountLoginRequest{
          .AccountType = accountType, .AccountId = accountId, .Overwrite = overwrite ? "True" : "False"},
      response);
}

}  // namespace App::Net
