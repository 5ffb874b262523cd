#include "net/net_actions.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>

#include "base/digest.h"
#include "engine/system/settings.h"
#include "net/server_queue.h"
#include "net/session.h"

namespace App::Net {

using namespace Api;

namespace {

MaybeText TextOrNull(const std::string& text) { return text.empty() ? MaybeText() : text; }

// "2.500": cut to 7 digits first, then rounded to three decimals with halves away from zero.
void AppendPosition(std::string& text, float position) {
  if (!std::isfinite(position)) {
    text += "0.000";
    return;
  }
  char digits[16];  // "1.234567e+02"
  auto end = std::to_chars(digits, digits + sizeof digits, std::abs(position), std::chars_format::scientific, 6).ptr;
  int exponent = 0;
  std::from_chars(digits + 9 + (digits[9] == '+'), end, exponent);
  int64_t number = digits[0] - '0';
  for (int i = 2; i < 8; i++) number = number * 10 + (digits[i] - '0');

  // Now the position is number * 10^(exponent - 6), and its thousandths number * 10^(exponent - 3).
  for (; exponent > 3 && number < 1'000'000'000'000'000; exponent--) number *= 10;
  int64_t unit = 1;
  for (int i = exponent; i < 3 && unit < 100'000'000; i++) unit *= 10;
  int64_t thousandths = (number + unit / 2) / unit;
  text += fmt::format("{}{}{:0>{}}.{:03}", position < 0 ? "-" : "", thousandths / 1000, "",
                      std::max(exponent - 3, 0), thousandths % 1000);
}

}  // namespace

NetActions::NetActions(Session& session) : session(session) {}

template <class Request>
void NetActions::Send(Request request, Reply<typename Request::Response> response) {
  session.Queue->AcceptRequest(std::move(request), std::move(response), wait);
}

void NetActions::FlushActions() {
  session.Queue->FlushRequests();
  wait = false;
}

std::string NetActions::MushBattle(const Battle::MissionRecordData& record, const Db::Data& data) {
  std::string key;
  for (const std::string& token : data.Tokens) key += token;
  std::string message;
  for (const Battle::MissionRecordEvent& event : record.Events) {
    message += std::to_string(event.Entity);
    message += std::to_string(static_cast<int>(event.EventType));
    message += std::to_string(static_cast<int>(event.Side));
    message += std::to_string(event.Time);
    message += event.Value;
    AppendPosition(message, event.Pos);
  }
  return HmacSHA1::CreateToken(message, key);
}

// Missions and battles.
void NetActions::StartMission(const std::string& levelId, bool pveCamp, int teamIndex,
                              Reply<StartMissionResponse> response) {
  Send(StartMissionRequest{.LevelId = levelId, .TeamIndex = teamIndex, .PveCamp = pveCamp}, response);
}
void NetActions::FinishMission(const std::string& levelId, bool pveCamp, Battle::MissionRecordData record,
                               Reply<FinishMissionResponse> response) {
  std::string key = MushBattle(record, *session.Data);
  Send(FinishMissionRequest{.LevelId = levelId, .Record = std::move(record), .BattleKey = key, .PveCamp = pveCamp},
       response);
}
void NetActions::DoMissionWithTicket(const std::string& missionId, int count, Reply<FinishMissionResponse> response) {
  Send(DoMissionRequest{.LevelId = missionId, .Count = count}, response);
}
void NetActions::GetPvpCandidate(const std::string& arena, bool refresh, const std::string& missionId, bool map,
                                 bool adWatched, Reply<GetPvpCandidateResponse> response) {
  Send(
      GetPvpCandidateRequest{
          .Arena = arena, .Refresh = refresh, .MissionId = missionId, .Map = map, .AdWatched = adWatched},
      response);
}
void NetActions::StartPvpMission(const std::string& arena, int teamIndex, Reply<StartPvpMissionResponse> response) {
  Send(StartPvpMissionRequest{.Arena = arena, .TeamIndex = teamIndex}, response);
}
void NetActions::FinishPvpMission(const std::string& arena, int64_t pvpMissionId, bool,
                                  Battle::MissionRecordData record, Reply<FinishPvpMissionResponse> response) {
  std::string key = MushBattle(record, *session.Data);
  Send(
      FinishPvpMissionRequest{
          .Arena = arena, .Record = std::move(record), .PvpMissionId = pvpMissionId, .BattleKey = key},
      response);
}
void NetActions::StartSyncPvpMission(const std::string& arena, Reply<StartSyncPvpMissionResponse> response) {
  Send(StartSyncPvpMissionRequest{.Arena = arena}, response);
}
void NetActions::StartFacebookSyncPvpMission(Reply<StartSyncPvpMissionResponse> response) {
  Send(StartSyncPvpMissionRequest{.Facebook = true}, response);
}
void NetActions::CancelSyncPvpMission(Done response) { Send(CancelSyncPvpMissionRequest{}, response); }
void NetActions::FinishMapLeague(Reply<FinishMapLeagueResponse> response) { Send(FinishMapLeagueRequest{}, response); }
void NetActions::GetEventCandidate(const std::string& eventId, Reply<GetPvpCandidateResponse> response) {
  Send(GetEventCandidateRequest{.EventId = eventId}, response);
}
void NetActions::StartEventMission(const std::string& eventId, int teamIndex,
                                   Reply<StartEventMissionResponse> response) {
  Send(StartEventMissionRequest{.EventId = eventId, .TeamIndex = teamIndex}, response);
}
void NetActions::FinishEventMission(const std::string& eventId, Battle::MissionRecordData record,
                                    Reply<FinishEventMissionResponse> response) {
  std::string key = MushBattle(record, *session.Data);
  Send(FinishEventMissionRequest{.EventId = eventId, .Record = std::move(record), .BattleKey = key}, response);
}

// Live events and leaderboards.
void NetActions::EnterLiveOpsEvent(const std::string& eventId, Done response) {
  Send(EnterLiveOpsEventRequest{.EventId = eventId}, response);
}
void NetActions::ClaimLiveOpsReward(const std::string& eventId, Reply<ClaimLiveOpsRewardResponse> response) {
  Send(ClaimLiveOpsRewardRequest{.EventId = eventId}, response);
}
void NetActions::RefillLiveOpsRestriction(const std::string& eventId, Done response) {
  Send(RefillLiveOpsRestrictionRequest{.EventId = eventId}, response);
}
void NetActions::SkipLiveOpsStep(const std::string& eventId, Reply<SkipLiveOpsStepResponse> response) {
  Send(SkipLiveOpsStepRequest{.EventId = eventId}, response);
}
void NetActions::GetLeaderboard(LeaderboardTypes leaderboard, const std::string& arena,
                                Reply<GetLeaderboardResponse> response) {
  Send(GetLeaderboardRequest{.Arena = arena, .Leaderboard = leaderboard}, response);
}
void NetActions::GetLeagueLeaderboard(const std::string& arena, int league, Reply<GetLeaderboardResponse> response) {
  Send(GetLeaderboardRequest{.Arena = arena, .Leaderboard = LeaderboardTypes::League, .League = league}, response);
}
void NetActions::GetEventLeaderboard(const std::string& eventId, LeaderboardTypes leaderboard, bool positionOnly,
                                     Reply<GetLeaderboardResponse> response) {
  Send(GetLeaderboardRequest{.Leaderboard = leaderboard, .Event = eventId, .PositionOnly = positionOnly}, response);
}
void NetActions::GetClansLeaderboard(LeaderboardTypes leaderboard, Reply<GetClansLeaderboardResponse> response) {
  Send(GetClansLeaderboardRequest{.Leaderboard = static_cast<int>(leaderboard)}, response);
}

// Cards, teams and the account.
void NetActions::UpdateTeam(const std::vector<std::vector<std::string>>& teams, int teamIndex, Done response) {
  UpdateTeamRequest request{.TeamIndex = teamIndex};
  if (!teams.empty()) request.Teams.emplace();
  for (const auto& team : teams) {
    auto& slots = request.Teams->emplace_back();
    for (size_t i = 0; i < team.size(); i++) {
      if (!team[i].empty()) slots.push_back({team[i], static_cast<int>(i)});
    }
  }
  Send(std::move(request), response);
}
void NetActions::LevelUpUnit(const std::string& unitId, Reply<LevelUpUnitResponse> response) {
  Send(LevelUpUnitRequest{.UnitId = unitId}, response);
}
void NetActions::UpdateUserAvatar(const std::string& name, Lib::DbDictionary<std::string, std::string> spriteOptions,
                                  const std::string& bodyId, Reply<UpdateUserAvatarResponse> response) {
  Send(UpdateUserAvatarRequest{.UserNick = name, .BodyId = bodyId, .SpriteOptions = std::move(spriteOptions)},
       response);
}
void NetActions::UpdateTutorial(Lib::DbDictionary<std::string, bool> tutorial, Done response) {
  Send(UpdateTutorialRequest{.Tutorial = std::move(tutorial)}, response);
}
void NetActions::UpdatePrivacyPolicy(Lib::DbDictionary<std::string, bool> settings, Done response) {
  Send(UpdatePrivacyPolicyRequest{.Services = std::move(settings)}, response);
}
void NetActions::CheckAgreement(Reply<CheckAgreementResponse> response) { Send(CheckAgreementRequest{}, response); }
void NetActions::GetUserDetails(const std::string& userKey, Reply<GetUserDetailsResponse> response) {
  Send(GetUserDetailsRequest{.Key = userKey}, response);
}
void NetActions::Refresh(Done response) { Send(RefreshRequest{}, response); }
void NetActions::AbandonProfile(Done response) { Send(AbandonProfileRequest{}, response); }
void NetActions::ApplyCheat(bool content, bool, Done response) {
  const Engine::Settings& saved = session.Services.DataSaver;
  auto text = [&](const char* key) { return saved.HasKey(key) ? MaybeText(saved.GetString(key)) : MaybeText(); };
  Send(ApplyCheatRequest{.UnlockContent = content,
                         .TestMissionParty = text("TestMissionParty"),
                         .TestMissionId = text("cheatMissionId"),
                         .TestUnitStars = saved.GetInt("cheatUnitStars")}, response);
}

// Chests.
void NetActions::OpenChest(int slotId, bool pay, Reply<OpenChestResponse> response) {
  Send(OpenChestRequest{.SlotId = slotId, .Pay = pay}, response);
}
void NetActions::StartUnlockingChest(int slotId, Reply<StartUnlockingChestResponse> response) {
  Send(StartUnlockingChestRequest{.SlotId = slotId}, response);
}
void NetActions::SpeedUpUnlockingChest(int slotId, Done response) {
  Send(SpeedUpUnlockingChestRequest{.SlotId = slotId}, response);
}
void NetActions::DoubleReward(const std::string& type, Reply<DoubleRewardResponse> response) {
  Send(DoubleRewardRequest{.DoublingType = type}, response);
}

// Shop.
void NetActions::BuyCoins(int amount, Done response) { Send(BuyCoinsRequest{.Amount = amount}, response); }
void NetActions::BuyItems(const ShopItemList& itemList, Done response) {
  Send(BuyItemsRequest{.Items = itemList.Order, .Shop = itemList.Shop}, response);
}
void NetActions::BuyShopChest(const std::string& chestId, int amount, const std::string& shopId,
                              Reply<BuyShopChestResponse> response) {
  Send(BuyShopChestRequest{.ChestId = chestId, .ShopId = shopId, .Amount = amount}, response);
}
void NetActions::BuyOffer(const std::string& offerKey, Reply<BuyOfferResponse> response) {
  Send(BuyOfferRequest{.OfferKey = offerKey}, response);
}
void NetActions::BuyCardsOffer(const std::string& prototypeId, int slotId, Done response) {
  Send(BuyCardsOfferRequest{.SlotId = slotId, .PrototypeId = prototypeId}, response);
}
void NetActions::BuySummonerGear(const std::string& gearId, Done response) {
  Send(BuySummonerGearRequest{.GearId = gearId}, response);
}
void NetActions::UnlockShopOffer(const std::string& offerId, Reply<UnlockOfferResponse> response) {
  Send(UnlockOfferRequest{.OfferId = offerId}, response);
}
void NetActions::ClaimFreeGems(const std::string& packageType, const std::string& platform, Done response) {
  Send(ClaimFreeGemsRequest{.Platform = platform, .PackageType = packageType}, response);
}
void NetActions::Purchase(const std::string& platform, const std::string& purchaseData,
                          const std::string& validationData, const std::string& priceInMicropennies,
                          const std::string& currencyCode, Reply<PurchaseResponse> response) {
  Send(PurchaseRequest{.Platform = platform,
                       .PurchaseData = purchaseData,
                       .ValidationData = validationData,
                       .PriceInMicropennies = priceInMicropennies,
                       .CurrencyCode = currencyCode}, response);
}
void NetActions::CancelVipSubscription(Done response) { Send(CancelVipRequest{}, response); }
void NetActions::ConsumePromoCode(const std::string& code, Reply<ConsumePromoCodeResponse> response) {
  Send(ConsumePromoCodeRequest{.Code = code}, response);
}
void NetActions::OfferWallUpdate(OfferWallSyncRequest::Credit currencyUpdate, Reply<OfferWallResponse> response) {
  Send(OfferWallSyncRequest{.CurrencyUpdate = std::move(currencyUpdate)}, response);
}
void NetActions::OfferWallClaimedAck(int amount, Reply<OfferWallResponse> response) {
  Send(OfferWallAckRequest{.Amount = amount}, response);
}

// Quests and mail.
void NetActions::ClaimQuestReward(const std::string& questId, Reply<ClaimQuestRewardResponse> response) {
  Send(ClaimQuestRewardRequest{.QuestId = questId}, response);
}
void NetActions::SkipQuestTask(const std::string& questId, int taskIndex, Done response) {
  Send(SkipQuestTaskRequest{.QuestId = questId, .TaskIndex = taskIndex}, response);
}
void NetActions::DeleteInboxMessages(std::vector<int> inboxMessageIds, Reply<DeleteInboxMessagesResponse> response) {
  Send(DeleteInboxMessagesRequest{.deleteIds = std::move(inboxMessageIds)}, response);
}

// Clans.
void NetActions::CreateClan(const std::string& clanName, const std::string& description, const std::string& icon,
                            const std::string& password, Reply<CreateClanResponse> response) {
  Send(CreateClanRequest{.Name = clanName, .Icon = icon, .Description = description, .Password = TextOrNull(password)},
       response);
}
void NetActions::EditClan(const std::string& description, const std::string& icon, const std::string& password,
                          Reply<EditClanResponse> response) {
  Send(EditClanRequest{.Icon = icon, .Description = description, .Password = TextOrNull(password)}, response);
}
void NetActions::JoinClan(const std::string& clanKey, const std::string& password, Reply<JoinClanResponse> response) {
  Send(JoinClanRequest{.Key = clanKey, .Password = TextOrNull(password)}, response);
}
void NetActions::LeaveClan(Done response) { Send(LeaveClanRequest{}, response); }
void NetActions::FindClan(const std::string& query, const std::string& country, int minTrophies, int maxTrophies,
                          int minSize, int maxSize, Reply<FindClanResponse> response) {
  Send(FindClanRequest{.Query = query, .Country = country, .MinTrophies = minTrophies, .MaxTrophies = maxTrophies,
                       .MinSize = minSize, .MaxSize = maxSize}, response);
}
void NetActions::GetSuggestedClans(Reply<GetSuggestedClansResponse> response) {
  Send(GetSuggestedClansRequest{}, response);
}
void NetActions::GetClanInfo(const std::string& clanKey, Reply<GetClanInfoResponse> response) {
  Send(GetClanInfoRequest{.Key = clanKey}, response);
}
void NetActions::GetClanChat(Reply<GetClanChatResponse> response) { Send(GetClanChatRequest{}, response); }
void NetActions::SendClanChatMessage(const std::string& text, Done response) {
  Send(SendClanChatMessageRequest{.Text = text}, response);
}
void NetActions::AssignClanRole(const std::string& memberKey, Clan::Role role, Done response) {
  Send(AssignClanRoleRequest{.MemberKey = memberKey, .Role = std::string(NameOf(role))}, response);
}
void NetActions::ResignClanRole(Done response) { Send(ResignClanRoleRequest{}, response); }
void NetActions::KickFromClan(const std::string& memberKey, const std::string& reason, Done response) {
  Send(KickFromClanRequest{.Kick = memberKey, .Reason = reason}, response);
}
void NetActions::RequestCards(const std::string& card, Done response) {
  Send(RequestCardsRequest{.Card = card}, response);
}
void NetActions::DonateCards(int messageIndex, Done response) {
  Send(DonateCardsRequest{.MessageIndex = messageIndex}, response);
}
void NetActions::ClaimClanChest(Reply<ClaimClanChestResponse> response) { Send(ClaimClanChestRequest{}, response); }

// Accounts and friends.
void NetActions::FacebookLogin(const std::string& accountId, const std::string& accessToken,
                               Reply<ExternalAccountLoginResponse> response) {
  Send(FacebookLoginRequest{.AccountId = accountId, .AccessToken = accessToken}, response);
}
void NetActions::FacebookLogin(const std::string& accountId, const std::string& accessToken, bool overwrite,
                               Reply<ExternalAccountLoginResponse> response) {
  Send(
      FacebookLoginRequest{
          .AccountId = accountId, .AccessToken = accessToken, .Overwrite = overwrite ? "True" : "False"},
      response);
}
void NetActions::SocialPlatformLogin(const std::string& accountType, const std::string& accountId,
                                     Reply<ExternalAccountLoginResponse> response) {
  Send(ExternalAccountLoginRequest{.AccountType = accountType, .AccountId = accountId}, response);
}
void NetActions::SocialPlatformLogin(const std::string& accountType, const std::string& accountId, bool overwrite,
                                     Reply<ExternalAccountLoginResponse> response) {
  Send(
      ExternalAccountLoginRequest{
          .AccountType = accountType, .AccountId = accountId, .Overwrite = overwrite ? "True" : "False"},
      response);
}
void NetActions::ExternalAccountLogout(const std::string& accountType, Done response) {
  Send(ExternalAccountLogoutRequest{.AccountType = accountType}, response);
}
void NetActions::RecoverAccount(const std::string& accountId, const std::string& recoveryToken,
                                Reply<RecoverAccountResponse> response) {
  Send(RecoverAccountRequest{.AccountId = accountId, .RecoveryToken = recoveryToken}, response);
}
void NetActions::FindFacebookFriends(Reply<FindFacebookFriendsResponse> response) {
  Send(FindFacebookFriendsRequest{}, response);
}
void NetActions::FriendInvite(Done response) { Send(FriendInviteRequest{}, response); }
void NetActions::AcceptInvite(const std::string& inviter, Done response) {
  Send(AcceptInviteRequest{.Inviter = inviter}, response);
}
void NetActions::RegisterForNotifications(const std::string& platform, const std::string& deviceToken, Done response) {
  Send(RegisterForNotificationsRequest{.Platform = platform, .DeviceToken = deviceToken}, response);
}

}  // namespace App::Net
