#pragma once

#include "data/reward.h"
#include "data/user_info.h"
#include "net/net_actions.h"

namespace App::Net::Api {

struct RefreshRequest : Action<"refresh", EmptyResponse, Transient> {
  FIELDS()
};

struct UpdateUserAvatarResponse : ActionResponse {
  std::string UserNick;       // "OK" unless the new name was rejected.
  bool NickRejected = false;  // Not in FIELDS: set by AfterRead.
  FIELDS(Named("userNick", UserNick))
  void AfterRead(JsonView json) { NickRejected = !json["userNick"].IsAbsent() && UserNick != "OK"; }
};
struct UpdateUserAvatarRequest : Action<"update_profile", UpdateUserAvatarResponse> {
  std::string UserNick;
  OptionalText UserId;
  std::string BodyId;
  Lib::DbDictionary<std::string, std::string> SpriteOptions;
  FIELDS(UserNick, UserId, BodyId, SpriteOptions)
};

struct UpdateTutorialRequest : Action<"update_tutorial", EmptyResponse> {
  Lib::DbDictionary<std::string, bool> Tutorial;  // True for each finished part of the tutorial.
  FIELDS(Tutorial)
};

struct UpdatePrivacyPolicyRequest : Action<"privacy_policy_update", EmptyResponse> {
  Lib::DbDictionary<std::string, bool> Services;  // Whether the player consents to each service.
  FIELDS(Services)
};
struct CheckAgreementResponse : ActionResponse {
  int64_t AgreementTimeStamp = 0;
  FIELDS(Required("timestamp", AgreementTimeStamp))
};
struct CheckAgreementRequest : Action<"check_agreement", CheckAgreementResponse, Transient> {
  FIELDS()
};

struct GetUserDetailsResponse : ActionResponse {
  std::optional<Usr::Data::UserInfo> Info;
  FIELDS(Named("info", Info))
};
struct GetUserDetailsRequest : Action<"get_user_details", GetUserDetailsResponse, Transient> {
  std::string Key;
  FIELDS(Key)
};

struct AbandonProfileRequest : Action<"abandon_profile", EmptyResponse> {
  FIELDS()
};
struct ApplyCheatRequest : Action<"apply_cheat", EmptyResponse> {
  bool UnlockContent = false;
  OptionalText TestMissionParty;
  OptionalText TestMissionId;
  int TestUnitStars = 0;
  FIELDS(UnlockContent, TestMissionParty, TestMissionId, TestUnitStars)
};

struct DeleteInboxMessagesResponse : ActionResponse {
  Db::Reward Reward;  // The gifts in the deleted messages.
  FIELDS(Named("reward", Reward))
};
struct DeleteInboxMessagesRequest : Action<"inbox", DeleteInboxMessagesResponse> {
  std::vector<int> deleteIds;
  FIELDS(deleteIds)
};

struct ExternalAccountLoginResponse : ActionResponse {
  std::string UseKey;  // The key of the account to continue with.
  std::string UseSessionKey;
  std::string UserType;  // "new" if the login created the account. The server doesn't send this yet.
  int LastResponseKey = 0;
  // True if another account is already linked to this login. The player then has to choose between the two accounts. If
  // PreviousUserInfo is unset, the access token has expired, so the player can't choose.
  bool NeedsDecision = false;
  std::optional<Usr::Data::UserInfo> PreviousUserInfo;
  FIELDS(Named("useKey", UseKey), Named("useSessionKey", UseSessionKey), Named("userType", UserType),
         Named("lastResponseKey", LastResponseKey), Named("needsDecision", NeedsDecision),
         Named("previousUserInfo", PreviousUserInfo))
};
struct FacebookLoginRequest : Action<"facebook_login", ExternalAccountLoginResponse> {
  std::string AccountId;
  std::string AccessToken;
  // What to do if the login already belongs to another account: "True" links the login to this account instead, and
  // "False" requests the keys of the other account. If empty, the player has to choose.
  std::string Overwrite;
  FIELDS(AccountId, AccessToken, Overwrite)
};
struct ExternalAccountLoginRequest : Action<"external_account_login", ExternalAccountLoginResponse> {
  std::string AccountType;
  std::string AccountId;
  std::string Overwrite;
  FIELDS(AccountType, AccountId, Overwrite)
};
struct ExternalAccountLogoutRequest : Action<"external_account_logout", EmptyResponse> {
  std::string AccountType;
  FIELDS(AccountType)
};

struct RecoverAccountResponse : ActionResponse {
  std::string Error;
  std::string UseKey;
  std::string UseSessionKey;
  int LastResponseKey = 0;
  FIELDS(Named("error", Error), Named("useKey", UseKey), Named("useSessionKey", UseSessionKey),
         Named("lastResponseKey", LastResponseKey))
};
struct RecoverAccountRequest : Action<"recover_account", RecoverAccountResponse, Transient> {
  std::string AccountId;
  std::string RecoveryToken;
  FIELDS(AccountId, RecoveryToken)
};

struct FindFacebookFriendsResponse : ActionResponse {
  static constexpr int RESPONSE_CODE_OK = 0;
  static constexpr int RESPONSE_CODE_FACEBOOK_LOGIN_REQUIRED = 1;
  static constexpr int RESPONSE_CODE_FACEBOOK_TOKEN_EXPIRED = 2;

  std::vector<Usr::Data::UserInfo> Friends;
  FIELDS(Required("responseCode", ResponseCode), Named("friends", Friends))
  void AfterRead(JsonView) {
    if (ResponseCode != RESPONSE_CODE_OK) Friends.clear();
  }
};
struct FindFacebookFriendsRequest : Action<"find_facebook_friends", FindFacebookFriendsResponse, Transient> {
  FIELDS()
};
struct FriendInviteRequest : Action<"friend_invite", EmptyResponse> {
  FIELDS()
};
struct AcceptInviteRequest : Action<"accept_invite", EmptyResponse> {
  std::string Inviter;
  FIELDS(Inviter)
};
struct RegisterForNotificationsRequest : Action<"register_for_notifications", EmptyResponse> {
  std::string Platform;
  std::string DeviceToken;
  FIELDS(Platform, DeviceToken)
};

using AccountRequests =
    ActionList<RefreshRequest, UpdateUserAvatarRequest, UpdateTutorialRequest, UpdatePrivacyPolicyRequest,
               CheckAgreementRequest, GetUserDetailsRequest, AbandonProfileRequest, ApplyCheatRequest,
               DeleteInboxMessagesRequest, FacebookLoginRequest, ExternalAccountLoginRequest,
               ExternalAccountLogoutRequest, RecoverAccountRequest, FindFacebookFriendsRequest, FriendInviteRequest,
               AcceptInviteRequest, RegisterForNotificationsRequest>;

}  // namespace App::Net::Api

namespace App::Net {

// The player's profile and inbox, linked accounts, and friends.
class AccountActions : public ActionGroup {
public:
  using ActionGroup::ActionGroup;

  Call<Api::RefreshRequest> Refresh{this};
  Call<Api::UpdateUserAvatarRequest, &Api::UpdateUserAvatarRequest::UserNick,
       &Api::UpdateUserAvatarRequest::SpriteOptions, &Api::UpdateUserAvatarRequest::BodyId>
      UpdateUserAvatar{this};
  Call<Api::UpdateTutorialRequest, &Api::UpdateTutorialRequest::Tutorial> UpdateTutorial{this};
  Call<Api::UpdatePrivacyPolicyRequest, &Api::UpdatePrivacyPolicyRequest::Services> UpdatePrivacyPolicy{this};
  Call<Api::CheckAgreementRequest> CheckAgreement{this};
  Call<Api::GetUserDetailsRequest, &Api::GetUserDetailsRequest::Key> GetUserDetails{this};
  Call<Api::AbandonProfileRequest> AbandonProfile{this};
  void ApplyCheat(bool unlockContent, bool inbox, EmptyResponseHandler onResponse);
  Call<Api::DeleteInboxMessagesRequest, &Api::DeleteInboxMessagesRequest::deleteIds> DeleteInboxMessages{this};

  // Without `overwrite`, the player may have to choose between two accounts (see FacebookLoginRequest::Overwrite).
  void FacebookLogin(const std::string& accountId, const std::string& accessToken,
                     ResponseHandler<Api::ExternalAccountLoginResponse> onResponse);
  void FacebookLogin(const std::string& accountId, const std::string& accessToken, bool overwrite,
                     ResponseHandler<Api::ExternalAccountLoginResponse> onResponse);
  void SocialPlatformLogin(const std::string& accountType, const std::string& accountId,
                           ResponseHandler<Api::ExternalAccountLoginResponse> onResponse);
  void SocialPlatformLogin(const std::string& accountType, const std::string& accountId, bool overwrite,
                           ResponseHandler<Api::ExternalAccountLoginResponse> onResponse);
  Call<Api::ExternalAccountLogoutRequest, &Api::ExternalAccountLogoutRequest::AccountType> ExternalAccountLogout{this};
  Call<Api::RecoverAccountRequest, &Api::RecoverAccountRequest::AccountId, &Api::RecoverAccountRequest::RecoveryToken>
      RecoverAccount{this};

  Call<Api::FindFacebookFriendsRequest> FindFacebookFriends{this};
  Call<Api::FriendInviteRequest> FriendInvite{this};
  Call<Api::AcceptInviteRequest, &Api::AcceptInviteRequest::Inviter> AcceptInvite{this};
  Call<Api::RegisterForNotificationsRequest, &Api::RegisterForNotificationsRequest::Platform,
       &Api::RegisterForNotificationsRequest::DeviceToken>
      RegisterForNotifications{this};
};

}  // namespace App::Net
