#pragma once

#include <functional>

#include "net/battle_actions.h"
#include "net/clan_actions.h"
#include "net/player_actions.h"
#include "net/shop_actions.h"

namespace Engine {
class Settings;
}

namespace App::Net {

template <class Record, class Type>
Type TypeOfField(Type Record::*);
template <auto Field>
using FieldType = decltype(TypeOfField(Field));

class NetActions;
class ServerQueue;
class Session;

// One action that the game can ask for: BuyCoins(100, [](const EmptyResponse&) {...}). It takes the named fields of its
// request, in this order, and what to do on the answer.
template <class Request, auto... Fields>
class Call {
public:
  using Answered = Reply<typename Request::Response>;
  explicit Call(NetActions* actions);
  void operator()(const FieldType<Fields>&... values, Answered answered) const {
    send(*actions, values..., std::move(answered));
  }

private:
  NetActions* actions;
  void (*send)(NetActions& actions, const FieldType<Fields>&... values, Answered answered);
};

// The one door through which the game asks its server for anything. Nothing changes here by itself: what an action
// did comes back with the profile, before the answer is handed over.
class NetActions {
public:
  explicit NetActions(Session& session);

  template <class Response>
  using Reply = Net::Reply<Response>;
  using Done = Reply<Api::EmptyResponse>;

  // Between the two, actions wait for each other to travel together.
  void DelayActions() { wait = true; }
  void FlushActions();

  // Missions and battles.
  Call<Api::StartMissionRequest, &Api::StartMissionRequest::LevelId, &Api::StartMissionRequest::PveCamp,
       &Api::StartMissionRequest::TeamIndex>
      StartMission{this};
  void FinishMission(const std::string& levelId, bool pveCamp, Battle::MissionRecordData record,
                     Reply<Api::FinishMissionResponse> response);
  Call<Api::DoMissionRequest, &Api::DoMissionRequest::LevelId, &Api::DoMissionRequest::Count> DoMissionWithTicket{this};
  Call<Api::GetPvpCandidateRequest, &Api::GetPvpCandidateRequest::Arena, &Api::GetPvpCandidateRequest::Refresh,
       &Api::GetPvpCandidateRequest::MissionId, &Api::GetPvpCandidateRequest::Map,
       &Api::GetPvpCandidateRequest::AdWatched>
      GetPvpCandidate{this};
  Call<Api::StartPvpMissionRequest, &Api::StartPvpMissionRequest::Arena, &Api::StartPvpMissionRequest::TeamIndex>
      StartPvpMission{this};
  void FinishPvpMission(const std::string& arena, int64_t pvpMissionId, bool win, Battle::MissionRecordData record,
                        Reply<Api::FinishPvpMissionResponse> response);  // The record tells the server who won.
  Call<Api::StartSyncPvpMissionRequest, &Api::StartSyncPvpMissionRequest::Arena> StartSyncPvpMission{this};
  void StartFacebookSyncPvpMission(Reply<Api::StartSyncPvpMissionResponse> response);
  Call<Api::CancelSyncPvpMissionRequest> CancelSyncPvpMission{this};
  Call<Api::FinishMapLeagueRequest> FinishMapLeague{this};
  Call<Api::GetEventCandidateRequest, &Api::GetEventCandidateRequest::EventId> GetEventCandidate{this};
  Call<Api::StartEventMissionRequest, &Api::StartEventMissionRequest::EventId,
       &Api::StartEventMissionRequest::TeamIndex>
      StartEventMission{this};
  void FinishEventMission(const std::string& eventId, Battle::MissionRecordData record,
                          Reply<Api::FinishEventMissionResponse> response);

  // Live events and leaderboards.
  Call<Api::EnterLiveOpsEventRequest, &Api::EnterLiveOpsEventRequest::EventId> EnterLiveOpsEvent{this};
  Call<Api::ClaimLiveOpsRewardRequest, &Api::ClaimLiveOpsRewardRequest::EventId> ClaimLiveOpsReward{this};
  Call<Api::RefillLiveOpsRestrictionRequest, &Api::RefillLiveOpsRestrictionRequest::EventId> RefillLiveOpsRestriction{
      this};
  Call<Api::SkipLiveOpsStepRequest, &Api::SkipLiveOpsStepRequest::EventId> SkipLiveOpsStep{this};
  Call<Api::GetLeaderboardRequest, &Api::GetLeaderboardRequest::Leaderboard, &Api::GetLeaderboardRequest::Arena>
      GetLeaderboard{this};
  void GetLeagueLeaderboard(const std::string& arena, int league, Reply<Api::GetLeaderboardResponse> response);
  Call<Api::GetLeaderboardRequest, &Api::GetLeaderboardRequest::Event, &Api::GetLeaderboardRequest::Leaderboard,
       &Api::GetLeaderboardRequest::PositionOnly>
      GetEventLeaderboard{this};
  void GetClansLeaderboard(Api::LeaderboardTypes leaderboard, Reply<Api::GetClansLeaderboardResponse> response);

  // Cards, teams and the account.
  // "" is an empty slot. Without teams only another one is chosen.
  void UpdateTeam(const std::vector<std::vector<std::string>>& teams, int teamIndex, Done response);
  Call<Api::LevelUpUnitRequest, &Api::LevelUpUnitRequest::UnitId> LevelUpUnit{this};
  Call<Api::UpdateUserAvatarRequest, &Api::UpdateUserAvatarRequest::UserNick,
       &Api::UpdateUserAvatarRequest::SpriteOptions, &Api::UpdateUserAvatarRequest::BodyId>
      UpdateUserAvatar{this};
  Call<Api::UpdateTutorialRequest, &Api::UpdateTutorialRequest::Tutorial> UpdateTutorial{this};
  Call<Api::UpdatePrivacyPolicyRequest, &Api::UpdatePrivacyPolicyRequest::Services> UpdatePrivacyPolicy{this};
  Call<Api::CheckAgreementRequest> CheckAgreement{this};
  Call<Api::GetUserDetailsRequest, &Api::GetUserDetailsRequest::Key> GetUserDetails{this};
  Call<Api::RefreshRequest> Refresh{this};
  Call<Api::AbandonProfileRequest> AbandonProfile{this};
  void ApplyCheat(bool content, bool inbox, Done response);

  // Chests.
  Call<Api::OpenChestRequest, &Api::OpenChestRequest::SlotId, &Api::OpenChestRequest::Pay> OpenChest{this};
  Call<Api::StartUnlockingChestRequest, &Api::StartUnlockingChestRequest::SlotId> StartUnlockingChest{this};
  Call<Api::SpeedUpUnlockingChestRequest, &Api::SpeedUpUnlockingChestRequest::SlotId> SpeedUpUnlockingChest{this};
  Call<Api::DoubleRewardRequest, &Api::DoubleRewardRequest::DoublingType> DoubleReward{this};

  // Shop.
  Call<Api::BuyCoinsRequest, &Api::BuyCoinsRequest::Amount> BuyCoins{this};
  void BuyItems(const Api::ShopItemList& itemList, Done response);
  Call<Api::BuyShopChestRequest, &Api::BuyShopChestRequest::ChestId, &Api::BuyShopChestRequest::Amount,
       &Api::BuyShopChestRequest::ShopId>
      BuyShopChest{this};
  Call<Api::BuyOfferRequest, &Api::BuyOfferRequest::OfferKey> BuyOffer{this};
  Call<Api::BuyCardsOfferRequest, &Api::BuyCardsOfferRequest::PrototypeId, &Api::BuyCardsOfferRequest::SlotId>
      BuyCardsOffer{this};
  Call<Api::BuySummonerGearRequest, &Api::BuySummonerGearRequest::GearId> BuySummonerGear{this};
  Call<Api::UnlockOfferRequest, &Api::UnlockOfferRequest::OfferId> UnlockShopOffer{this};
  Call<Api::ClaimFreeGemsRequest, &Api::ClaimFreeGemsRequest::PackageType, &Api::ClaimFreeGemsRequest::Platform>
      ClaimFreeGems{this};
  Call<Api::PurchaseRequest, &Api::PurchaseRequest::Platform, &Api::PurchaseRequest::PurchaseData,
       &Api::PurchaseRequest::ValidationData, &Api::PurchaseRequest::PriceInMicropennies,
       &Api::PurchaseRequest::CurrencyCode>
      Purchase{this};
  Call<Api::CancelVipRequest> CancelVipSubscription{this};
  Call<Api::ConsumePromoCodeRequest, &Api::ConsumePromoCodeRequest::Code> ConsumePromoCode{this};
  Call<Api::OfferWallSyncRequest, &Api::OfferWallSyncRequest::CurrencyUpdate> OfferWallUpdate{this};
  Call<Api::OfferWallAckRequest, &Api::OfferWallAckRequest::Amount> OfferWallClaimedAck{this};

  // Quests and mail.
  Call<Api::ClaimQuestRewardRequest, &Api::ClaimQuestRewardRequest::QuestId> ClaimQuestReward{this};
  Call<Api::SkipQuestTaskRequest, &Api::SkipQuestTaskRequest::QuestId, &Api::SkipQuestTaskRequest::TaskIndex>
      SkipQuestTask{this};
  Call<Api::DeleteInboxMessagesRequest, &Api::DeleteInboxMessagesRequest::deleteIds> DeleteInboxMessages{this};

  // Clans.
  void CreateClan(const std::string& clanName, const std::string& description, const std::string& icon,
                  const std::string& password, Reply<Api::CreateClanResponse> response);
  void EditClan(const std::string& description, const std::string& icon, const std::string& password,
                Reply<Api::EditClanResponse> response);
  void JoinClan(const std::string& clanKey, const std::string& password, Reply<Api::JoinClanResponse> response);
  Call<Api::LeaveClanRequest> LeaveClan{this};
  Call<Api::FindClanRequest, &Api::FindClanRequest::Query, &Api::FindClanRequest::Country,
       &Api::FindClanRequest::MinTrophies, &Api::FindClanRequest::MaxTrophies, &Api::FindClanRequest::MinSize,
       &Api::FindClanRequest::MaxSize>
      FindClan{this};
  Call<Api::GetSuggestedClansRequest> GetSuggestedClans{this};
  Call<Api::GetClanInfoRequest, &Api::GetClanInfoRequest::Key> GetClanInfo{this};
  Call<Api::GetClanChatRequest> GetClanChat{this};
  Call<Api::SendClanChatMessageRequest, &Api::SendClanChatMessageRequest::Text> SendClanChatMessage{this};
  void AssignClanRole(const std::string& memberKey, Api::Clan::Role role, Done response);
  Call<Api::ResignClanRoleRequest> ResignClanRole{this};
  Call<Api::KickFromClanRequest, &Api::KickFromClanRequest::Kick, &Api::KickFromClanRequest::Reason> KickFromClan{this};
  Call<Api::RequestCardsRequest, &Api::RequestCardsRequest::Card> RequestCards{this};
  Call<Api::DonateCardsRequest, &Api::DonateCardsRequest::MessageIndex> DonateCards{this};
  Call<Api::ClaimClanChestRequest> ClaimClanChest{this};

  // Other accounts of the player, and friends. `overwrite` is the player's choice between two accounts.
  void FacebookLogin(const std::string& accountId, const std::string& accessToken,
                     Reply<Api::ExternalAccountLoginResponse> response);
  void FacebookLogin(const std::string& accountId, const std::string& accessToken, bool overwrite,
                     Reply<Api::ExternalAccountLoginResponse> response);
  void SocialPlatformLogin(const std::string& accountType, const std::string& accountId,
                           Reply<Api::ExternalAccountLoginResponse> response);
  void SocialPlatformLogin(const std::string& accountType, const std::string& accountId, bool overwrite,
                           Reply<Api::ExternalAccountLoginResponse> response);
  Call<Api::ExternalAccountLogoutRequest, &Api::ExternalAccountLogoutRequest::AccountType> ExternalAccountLogout{this};
  Call<Api::RecoverAccountRequest, &Api::RecoverAccountRequest::AccountId, &Api::RecoverAccountRequest::RecoveryToken>
      RecoverAccount{this};
  Call<Api::FindFacebookFriendsRequest> FindFacebookFriends{this};
  Call<Api::FriendInviteRequest> FriendInvite{this};
  Call<Api::AcceptInviteRequest, &Api::AcceptInviteRequest::Inviter> AcceptInvite{this};
  Call<Api::RegisterForNotificationsRequest, &Api::RegisterForNotificationsRequest::Platform,
       &Api::RegisterForNotificationsRequest::DeviceToken>
      RegisterForNotifications{this};

  // What tells the server that a record comes from this game and with this game database.
  static std::string MushBattle(const Battle::MissionRecordData& record, const Db::Data& data);
  static std::string MushBattle(const Battle::MissionRecordData& record, const std::string& tokens);

private:
  template <class Request, auto... Fields>
  friend class Call;
  template <class Request>
  void Send(Request request, Reply<typename Request::Response> response);

  Session& session;
  bool wait = false;
};

}  // namespace App::Net
