#pragma once

#include <map>

#include "net/battle_actions.h"
#include "net/clan_actions.h"
#include "net/player_actions.h"
#include "net/shop_actions.h"

namespace Engine {
class Settings;
}

namespace App::Net {

class ServerQueue;
class Session;

// The one door through which the game asks its server for anything. Nothing changes here by itself: what an action
// did comes back with the profile, before the answer is handed over.
class NetActions {
public:
  explicit NetActions(Session& session);

  template <class Response>
  using Reply = std::function<void(const Response&)>;
  using Done = Reply<Api::EmptyResponse>;

  // Between the two, actions wait for each other to travel together.
  void DelayActions() { wait = true; }
  void FlushActions();

  // Missions and battles.
  void StartMission(const std::string& levelId, bool pveCamp, int teamIndex, Reply<Api::StartMissionResponse> response);
  void FinishMission(const std::string& levelId, bool pveCamp, Battle::MissionRecordData record,
                     Reply<Api::FinishMissionResponse> response);
  void DoMissionWithTicket(const std::string& missionId, int count, Reply<Api::FinishMissionResponse> response);
  void GetPvpCandidate(const std::string& arena, bool refresh, const std::string& missionId, bool map, bool adWatched,
                       Reply<Api::GetPvpCandidateResponse> response);
  void StartPvpMission(const std::string& arena, int teamIndex, Reply<Api::StartPvpMissionResponse> response);
  void FinishPvpMission(const std::string& arena, int64_t pvpMissionId, bool win, Battle::MissionRecordData record,
                        Reply<Api::FinishPvpMissionResponse> response);  // The record tells the server who won.
  void StartSyncPvpMission(const std::string& arena, Reply<Api::StartSyncPvpMissionResponse> response);
  void StartFacebookSyncPvpMission(Reply<Api::StartSyncPvpMissionResponse> response);
  void CancelSyncPvpMission(Done response);
  void FinishMapLeague(Reply<Api::FinishMapLeagueResponse> response);
  void GetEventCandidate(const std::string& eventId, Reply<Api::GetPvpCandidateResponse> response);
  void StartEventMission(const std::string& eventId, int teamIndex, Reply<Api::StartEventMissionResponse> response);
  void FinishEventMission(const std::string& eventId, Battle::MissionRecordData record,
                          Reply<Api::FinishEventMissionResponse> response);

  // Live events and leaderboards.
  void EnterLiveOpsEvent(const std::string& eventId, Done response);
  void ClaimLiveOpsReward(const std::string& eventId, Reply<Api::ClaimLiveOpsRewardResponse> response);
  void RefillLiveOpsRestriction(const std::string& eventId, Done response);
  void SkipLiveOpsStep(const std::string& eventId, Reply<Api::SkipLiveOpsStepResponse> response);
  void GetLeaderboard(Api::LeaderboardTypes leaderboard, const std::string& arena,
                      Reply<Api::GetLeaderboardResponse> response);
  void GetLeagueLeaderboard(const std::string& arena, int league, Reply<Api::GetLeaderboardResponse> response);
  void GetEventLeaderboard(const std::string& eventId, Api::LeaderboardTypes leaderboard, bool positionOnly,
                           Reply<Api::GetLeaderboardResponse> response);
  void GetClansLeaderboard(Api::LeaderboardTypes leaderboard, Reply<Api::GetClansLeaderboardResponse> response);

  // Cards, teams and the account.
  // "" is an empty slot. Without teams only another one is chosen.
  void UpdateTeam(const std::vector<std::vector<std::string>>& teams, int teamIndex, Done response);
  void LevelUpUnit(const std::string& unitId, Reply<Api::LevelUpUnitResponse> response);
  void UpdateUserAvatar(const std::string& name, Lib::DbDictionary<std::string, std::string> spriteOptions,
                        const std::string& bodyId, Reply<Api::UpdateUserAvatarResponse> response);
  void UpdateTutorial(Lib::DbDictionary<std::string, bool> tutorial, Done response);
  void UpdatePrivacyPolicy(Lib::DbDictionary<std::string, bool> settings, Done response);
  void CheckAgreement(Reply<Api::CheckAgreementResponse> response);
  void GetUserDetails(const std::string& userKey, Reply<Api::GetUserDetailsResponse> response);
  void Refresh(Done response);
  void AbandonProfile(Done response);
  void ApplyCheat(bool content, bool inbox, Done response);

  // Chests.
  void OpenChest(int slotId, bool pay, Reply<Api::OpenChestResponse> response);
  void StartUnlockingChest(int slotId, Reply<Api::StartUnlockingChestResponse> response);
  void SpeedUpUnlockingChest(int slotId, Done response);
  void DoubleReward(const std::string& type, Reply<Api::DoubleRewardResponse> response);

  // Shop.
  void BuyCoins(int amount, Done response);
  void BuyItems(const Api::ShopItemList& itemList, Done response);
  void BuyShopChest(const std::string& chestId, int amount, const std::string& shopId,
                    Reply<Api::BuyShopChestResponse> response);
  void BuyOffer(const std::string& offerKey, Reply<Api::BuyOfferResponse> response);
  void BuyCardsOffer(const std::string& prototypeId, int slotId, Done response);
  void BuySummonerGear(const std::string& gearId, Done response);
  void UnlockShopOffer(const std::string& offerId, Reply<Api::UnlockOfferResponse> response);
  void ClaimFreeGems(const std::string& packageType, const std::string& platform, Done response);
  void Purchase(const std::string& platform, const std::string& purchaseData, const std::string& validationData,
                const std::string& priceInMicropennies, const std::string& currencyCode,
                Reply<Api::PurchaseResponse> response);
  void CancelVipSubscription(Done response);
  void ConsumePromoCode(const std::string& code, Reply<Api::ConsumePromoCodeResponse> response);
  void OfferWallUpdate(Api::OfferWallSyncRequest::Credit currencyUpdate, Reply<Api::OfferWallResponse> response);
  void OfferWallClaimedAck(int amount, Reply<Api::OfferWallResponse> response);

  // Quests and mail.
  void ClaimQuestReward(const std::string& questId, Reply<Api::ClaimQuestRewardResponse> response);
  void SkipQuestTask(const std::string& questId, int taskIndex, Done response);
  void DeleteInboxMessages(std::vector<int> inboxMessageIds, Reply<Api::DeleteInboxMessagesResponse> response);

  // Clans.
  void CreateClan(const std::string& clanName, const std::string& description, const std::string& icon,
                  const std::string& password, Reply<Api::CreateClanResponse> response);
  void EditClan(const std::string& description, const std::string& icon, const std::string& password,
                Reply<Api::EditClanResponse> response);
  void JoinClan(const std::string& clanKey, const std::string& password, Reply<Api::JoinClanResponse> response);
  void LeaveClan(Done response);
  void FindClan(const std::string& query, const std::string& country, int minTrophies, int maxTrophies, int minSize,
                int maxSize, Reply<Api::FindClanResponse> response);
  void GetSuggestedClans(Reply<Api::GetSuggestedClansResponse> response);
  void GetClanInfo(const std::string& clanKey, Reply<Api::GetClanInfoResponse> response);
  void GetClanChat(Reply<Api::GetClanChatResponse> response);
  void SendClanChatMessage(const std::string& text, Done response);
  void AssignClanRole(const std::string& memberKey, Api::Clan::Role role, Done response);
  void ResignClanRole(Done response);
  void KickFromClan(const std::string& memberKey, const std::string& reason, Done response);
  void RequestCards(const std::string& card, Done response);
  void DonateCards(int messageIndex, Done response);
  void ClaimClanChest(Reply<Api::ClaimClanChestResponse> response);

  // Other accounts of the player, and friends. `overwrite` is the player's choice between two accounts.
  void FacebookLogin(const std::string& accountId, const std::string& accessToken,
                     Reply<Api::ExternalAccountLoginResponse> response);
  void FacebookLogin(const std::string& accountId, const std::string& accessToken, bool overwrite,
                     Reply<Api::ExternalAccountLoginResponse> response);
  void SocialPlatformLogin(const std::string& accountType, const std::string& accountId,
                           Reply<Api::ExternalAccountLoginResponse> response);
  void SocialPlatformLogin(const std::string& accountType, const std::string& accountId, bool overwrite,
                           Reply<Api::ExternalAccountLoginResponse> response);
  void ExternalAccountLogout(const std::string& accountType, Done response);
  void RecoverAccount(const std::string& accountId, const std::string& recoveryToken,
                      Reply<Api::RecoverAccountResponse> response);
  void FindFacebookFriends(Reply<Api::FindFacebookFriendsResponse> response);
  void FriendInvite(Done response);
  void AcceptInvite(const std::string& inviter, Done response);
  void RegisterForNotifications(const std::string& platform, const std::string& deviceToken, Done response);

  // What tells the server that a record comes from this game and with this game database.
  static std::string MushBattle(const Battle::MissionRecordData& record, const Db::Data& data);

private:
  template <class Request>
  void Send(Request request, Reply<typename Request::Response> response);

  Session& session;
  bool wait = false;
};

}  // namespace App::Net
