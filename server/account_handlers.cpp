#include "base/digest.h"
#include "base/text.h"
#include "common/experimentation.h"
#include "data/chest_records.h"
#include "data/player_text.h"
#include "data/shop_records.h"
#include "net/account_actions.h"
#include "net/sign_in_actions.h"
#include "server/clans.h"
#include "server/max_length.h"
#include "server/pages.h"
#include "server/players.h"
#include "server/request_context.h"

// Handles account actions: signing in, the player's name and look, the inbox, and linked accounts.
namespace Server {

using namespace Net::Api;

namespace {

// Features that are enabled by default. Real-time battles must be the same on both devices, so a feature that affects
// them must have the same state for all players.
constexpr std::string_view defaultFeatures[] = {
    Experimentation::LandingScreen,     Experimentation::NewArenaList,
    Experimentation::ChooseAvatar,      Experimentation::ClanChestEnabled,
    Experimentation::ClanCardRequest,   Experimentation::VisualHitEffects,
    Experimentation::RewardsOnMap,      Experimentation::EventChestsInfo,
    Experimentation::DropChanceWindow,  Experimentation::LandingChapterInfo,
    Experimentation::MultiDecks,        Experimentation::VipSubscription,
    Experimentation::SyncPvp,           Experimentation::SpritesFade,
    Experimentation::PveDoubleCoinsAds, Experimentation::LiveOpsDoubleCoinsAds,
    Experimentation::FreeShopStuffAds,  Experimentation::ChestSpeedUpAds,
    Experimentation::FastFreeChest,
};

// Returns whether the player is in one of the last two leagues of the map. RepeatableMissions is then enabled, because
// there is nothing else left to play after the last mission. It is enabled one league early, because the game only
// requests its features when it is started or resumed, and some players finish the last league without a break.
bool IsNearEndOfMap(const RequestContext& context) {
  auto leagues = int(context.Data.MapProgress.size());
  return leagues > 0 && context.Profile.Progress.MapLeague >= leagues - 1;
}

// Services that players can consent to, and services other than Facebook that an account can be linked to. The latter
// require --tools on, because the server can't verify who owns an ID.
constexpr std::string_view consentServices[] = {"facebook", "appsflyer", "onesignal"};
constexpr std::string_view linkableServices[] = {"googleplaygames", "gamecenter"};

bool OwnsGear(const RequestContext& context, const std::string& id) {
  const auto& owned = context.Profile.UnlockedSummonerGear;
  return std::ranges::find(owned, id) != owned.end();
}

// Throws an InvalidRequest if the look contains clothes that don't exist or that the player doesn't own. Free clothes
// are available to everybody. Clothes that the player is already wearing are always accepted, because they may have
// been free when the player put them on.
void CheckClothes(const RequestContext& context, const Lib::DbDictionary<std::string, std::string>& look) {
  constexpr size_t maxParts = 40;
  if (look.Size() > maxParts) throw InvalidRequest("Invalid/The player wears too many pieces of clothing");
  for (const auto& [part, piece] : look) {
    auto gear = std::ranges::find(context.Data.SummonerGear, piece, &Db::SummonerGearDefinition::ID);
    bool exists = gear != context.Data.SummonerGear.end();
    bool isFree = exists && gear->InShop && gear->SC == 0 && gear->HC == 0;
    // Skin colours aren't listed in the game database, so their names can't be checked.
    bool isSkinColor = part.ends_with("skin_color") && !exists && piece.size() <= MaxLength::LookPart;
    const std::string* wornPiece = context.Profile.Customization.SpriteOptions.Find(part);
    bool isWorn = wornPiece && *wornPiece == piece;
    bool canWear = piece.empty() || isSkinColor || isFree || isWorn || OwnsGear(context, piece);
    if (part.size() > MaxLength::LookPart || !canWear)
      throw InvalidRequest("Invalid/The player can't wear \"" + piece + "\"");
  }
}

// Unlinks the account from a service. Also deletes the two records that describe the link: "login" contains the account
// key, and "proof" the hash of the last accepted access token (see FacebookLogin).
void UnlinkAccount(RequestContext& context, const std::string& service) {
  const std::string* id = context.Account.Logins.Find(service);
  if (!id) return;
  for (const char* record : {"login", "proof"}) context.Store.Delete(record, service + "/" + *id);
  context.Account.Logins.Remove(service);
}

// Links the account to an ID of another service. If the ID is already linked to a different account, the player has to
// choose between the two: `overwrite` is "True" to link the ID to this account, "False" to switch to the other one, and
// empty if the player hasn't decided yet.
void LinkAccount(RequestContext& context, const std::string& service, const std::string& id,
                 const std::string& overwrite, ExternalAccountLoginResponse& response) {
  if (id.empty() || id.size() > MaxLength::AccountId)
    throw InvalidRequest("Invalid/The account id is empty or too long");
  std::string loginKey = service + "/" + id;
  std::optional<std::string> ownerKey = context.Store.Read("login", loginKey);
  std::optional<Server::Account> otherAccount;
  if (ownerKey && *ownerKey != context.Account.Key) otherAccount = ReadAccount(context.Store, *ownerKey);
  if (!otherAccount || overwrite == "True") {  // Link the ID to this account.
    if (otherAccount)
      UpdateOtherAccount(context.Store, *ownerKey, [&](Server::Account& owner) { owner.Logins.Remove(service); });
    const std::string* previousId = context.Account.Logins.Find(service);
    if (previousId && *previousId != id) UnlinkAccount(context, service);
    context.Store.Write("login", loginKey, context.Account.Key);
    context.Account.Logins.Set(service, id);
    return;
  }
  if (overwrite.empty()) {
    response.NeedsDecision = true;
    response.PreviousUserInfo = PublicInfo(context, *otherAccount);
    // PublicInfo replaces an empty name with "Newcomer". Restore the original, because this is one of the player's own
    // profiles.
    response.PreviousUserInfo->Name = otherAccount->Profile.Name;
    return;
  }
  // The game continues with the other account. LastResponseKey is the number of that account's next batch.
  response.UseKey = otherAccount->Key;
  response.UseSessionKey = otherAccount->SessionKey;
  response.LastResponseKey = otherAccount->NextRequestId;
}

// Marks the two tutorials that end with a victory as finished if the player has won their missions. If the game was
// closed right after the victory, it never reported the end of the tutorial. This matters because players can't give up
// battles until the tutorial "Lightning" is finished.
void FinishFirstLessons(RequestContext& context) {
  for (const Db::TutorialStep& step : context.Data.TutorialFlow) {
    bool endsWithVictory = step.Id == "TutOneMission" || step.Id == "Lightning";
    const std::string& missionOfLesson = step.Condition1;
    if (!endsWithVictory || !context.User.IsMissionFinished(missionOfLesson)) continue;
    // The profile contains the IDs with a lower-case first letter.
    for (auto& [lesson, isDone] : context.Profile.Tutorial) isDone |= Extensions::EqualsIgnoreCase(step.Id, lesson);
  }
}

// Handles the sign-in request, which the game sends whenever it starts.
void UserInfo(RequestContext& context, const UserInfoRequest&) {
  int unclaimedGems = 0;  // Gems from the offer wall that weren't claimed before the game was closed.
  for (int gems : std::exchange(context.Account.UnclaimedGems, {})) unclaimedGems += gems;
  if (unclaimedGems > 0)
    PostToInbox(context.Account, context.Now, Usr::Data::InboxMessageTypes::PlainText,
                Json::Object({{"text", "STR_OFFER_WALL_DESC"}}), {.Hard = unclaimedGems});
  auto& analytics = context.Profile.AnalyticsData;
  // The server doesn't know when the last session ended, so count at most an hour for it.
  if (analytics.LastSessionStartTimestamp > 0)
    analytics.TotalTimeInGameInPreviousSessions +=
        std::min<int64_t>(context.Now - analytics.LastSessionStartTimestamp, Hour);
  analytics.LastSessionStartTimestamp = context.Now;
  analytics.SessionNumber++;
  // A battle that was interrupted by a restart doesn't count as a defeat: the battery may have died.
  context.Account.ArenaFight.clear();
  FinishFirstLessons(context);
}

void GetExperiments(RequestContext& context, const GetExperimentsRequest& request, GetExperimentsResponse& response) {
  std::string overrides = "," + std::string(context.Features) + ",";
  // The list contains "NAME" for features that are on, and "-NAME" for default features that are off.
  auto isListed = [&](const std::string& feature) { return overrides.find("," + feature + ",") != overrides.npos; };
  for (const std::string& feature : request.Experiments) {
    if (std::ranges::count(Experimentation::All, feature) == 0) continue;
    bool isDefault = std::ranges::find(defaultFeatures, feature) != std::end(defaultFeatures);
    bool isEnabled = isListed(feature) || (isDefault && !isListed("-" + feature));
    bool needsRepeatableMissions = feature == Experimentation::RepeatableMissions && IsNearEndOfMap(context);
    // Players are asked to choose their look only once.
    bool isAlreadyDone = feature == Experimentation::ChooseAvatar && context.Account.HasChosenLook;
    response.experiments.Set(feature, !isAlreadyDone && (isEnabled || needsRepeatableMissions));
  }
  // Stored for replays, because this is the only feature that affects the simulation.
  if (const bool* isEnabled = response.experiments.Find(Experimentation::EnableHalfHealthStun))
    context.Account.HasHalfHealthStun = *isEnabled;
}

void UpdateTutorial(RequestContext& context, const UpdateTutorialRequest& request) {
  for (const auto& [lesson, isDone] : request.Tutorial) {
    // The game sends step IDs with a lower-case first letter. All other letters have to match exactly.
    auto isLesson = [&](const Db::TutorialStep& step) {
      return !lesson.empty() && Extensions::EqualsIgnoreCase(step.Id, lesson) && lesson.ends_with(step.Id.substr(1));
    };
    if (std::ranges::any_of(context.Data.TutorialFlow, isLesson)) context.Profile.Tutorial.Set(lesson, isDone);
  }
}

void UpdatePrivacyPolicy(RequestContext& context, const UpdatePrivacyPolicyRequest& request) {
  for (const auto& [service, isGranted] : request.Services) {
    if (std::ranges::find(consentServices, service) == std::end(consentServices))
      throw InvalidRequest("Invalid/There is no service \"" + service + "\"");
    context.Account.Consents.Set(service, isGranted);
  }
}

void CheckAgreement(RequestContext&, const CheckAgreementRequest&, CheckAgreementResponse& response) {
  response.AgreementTimeStamp = TermsUpdatedAt;
}

void GetUserDetails(RequestContext& context, const GetUserDetailsRequest& request, GetUserDetailsResponse& response) {
  response.Info = FindPlayer(context, request.Key);
}

void UpdateUserAvatar(RequestContext& context, const UpdateUserAvatarRequest& request,
                      UpdateUserAvatarResponse& response) {
  bool isNameValid = request.UserNick.empty() || request.UserNick == context.Profile.Name ||
                     Usr::PlayerText::IsPlayerName(request.UserNick);
  response.UserNick = isNameValid ? "OK" : "STR_WRONG_NICKNAME";  // The game expects the result here, not the name.
  if (!isNameValid) return;
  auto& look = context.Profile.Customization;
  auto clothes = look.SpriteOptions;  // Start with the current clothes, to keep those that only fit the other body.
  for (const auto& [part, piece] : request.SpriteOptions) clothes.Set(part, piece);
  CheckClothes(context, clothes);
  if (!request.UserNick.empty()) context.Profile.Name = request.UserNick;
  Json previousLook = WriteRecord(look);
  // A deep link can contain any body. Ignore one that the player doesn't own: after an error, the game would restart
  // and follow the link again.
  if (OwnsGear(context, request.BodyId)) look.BodyId = request.BodyId;
  look.SpriteOptions = std::move(clothes);
  if (!(previousLook == WriteRecord(look))) context.CountForQuests(Tasks::customizeSummoner);
  context.Account.HasChosenLook = true;
  context.Refresh();
  if (context.Profile.ClanKey.empty()) return;
  ClanState clan = RefreshOwnClan(context);
  MarkUpdated(clan, context.Now);  // Makes the other members' games load the new name and look.
  WriteClan(context.Store, clan);
}

void ApplyCheat(RequestContext& context, const ApplyCheatRequest& request) {
  if (!context.HasTools) throw InvalidRequest("JSON/Cheats only work on a server with --tools on");
  if (request.TestMissionId) {
    FindRequested(context.Data.Missions, *request.TestMissionId);  // Throws an InvalidRequest if it doesn't exist.
    CompleteMissionsBefore(context.Data, context.Account, *request.TestMissionId);
  }
  const Db::Reward money{.Soft = 100'000, .Hard = 10'000};
  if (!request.UnlockContent) {
    // The "Money" button in the game's options sends a request without a mission.
    if (!request.TestMissionId) context.GiveReward(money);
    return;
  }
  auto& progress = context.Profile.Progress;
  for (const auto& [id, mission] : context.Data.Missions) {
    if (mission.MissionType != Db::MissionTypes::MapCamp) progress.CompletedMissions.insert(id);
  }
  for (const auto& [id, unit] : context.Data.Units) {
    if (unit.InTheGame && !context.User.FindCard(id)) context.GiveCard(id, 1);
  }
  for (Usr::Data::Team& team : context.Profile.Cards.Teams) {
    auto isInTeam = [&](const std::string& id) {
      return std::ranges::any_of(team, [&](const auto& slot) { return slot.second == id; });
    };
    auto nextCard = context.Profile.Cards.OwnedCards.begin();  // The next candidate for a free slot.
    for (int slot = 0; slot < Usr::Data::CardTeams::MaxInTeam; slot++) {
      if (team.contains(slot) && !team[slot].empty()) continue;
      while (isInTeam(nextCard->first)) ++nextCard;
      team[slot] = nextCard->first;
    }
  }
  context.GiveReward(money);
  context.OpenAllEvents();
  // Fill the chest slots as if the player had won these chests in the arena. One slot stays free.
  for (const char* id : {"wooden_1", "silver_1", "golden_1"}) {
    const Db::SlotChestDefinition* chest = context.Data.SlotChests.Find(id);
    int slot = int(context.Profile.ChestSlots.size());
    if (chest && slot < 3)
      context.Profile.ChestSlots.push_back(
          {.SlotId = slot, .ChestId = id, .AdWatchesAvailable = chest->AdWatchesAvailable});
  }
}

// Deletes messages that the player has read, and gives the player the gifts that they contain. Offers also contain a
// reward, but players only get it by buying the offer.
void DeleteInboxMessages(RequestContext& context, const DeleteInboxMessagesRequest& request,
                         DeleteInboxMessagesResponse& response) {
  for (int id : request.deleteIds) {
    auto message = context.Profile.Inbox.Messages.find(id);
    if (message == context.Profile.Inbox.Messages.end()) continue;
    bool isOffer = message->second->MessageType == int(Usr::Data::InboxMessageTypes::ShopOffer);
    if (const auto& gift = message->second->Reward; gift && !isOffer) {
      context.GiveReward(*gift);
      response.Reward += *gift;
    }
    context.Profile.Inbox.Messages.erase(message);
  }
}

// ---------- Linked accounts and account recovery

void FacebookLogin(RequestContext& context, const FacebookLoginRequest& request,
                   ExternalAccountLoginResponse& response) {
  // The server can't verify tokens with the social network. So it accepts any token from the player who is linked to
  // this Facebook account, and from anybody if the account isn't linked yet. All other players must send the last token
  // that was accepted.
  if (request.AccessToken.empty()) throw InvalidRequest("Invalid/The access token is empty");
  std::string loginKey = "facebook/" + request.AccountId, tokenHash = MD5::Md5Sum(request.AccessToken);
  const std::string* linkedId = context.Account.Logins.Find("facebook");
  bool isTrusted = (linkedId && *linkedId == request.AccountId) || !context.Store.Read("login", loginKey);
  if (!isTrusted && tokenHash != context.Store.Read("proof", loginKey)) {
    // The game renews its token when it starts. The player hasn't asked for that, so don't show an error message.
    response.NeedsDecision = request.Overwrite == "False";
    if (response.NeedsDecision) return;
    throw InvalidRequest("STR_FACEBOOK_EXPIRED_TOKEN");
  }
  LinkAccount(context, "facebook", request.AccountId, request.Overwrite, response);
  context.Store.Write("proof", loginKey, tokenHash);
  context.Refresh();
}

void ExternalAccountLogin(RequestContext& context, const ExternalAccountLoginRequest& request,
                          ExternalAccountLoginResponse& response) {
  bool needsToken = request.AccountType == "facebook" ||
                    context.Store.Read("proof", request.AccountType + "/" + request.AccountId).has_value();
  bool canLink = std::ranges::find(linkableServices, request.AccountType) != std::end(linkableServices);
  if (needsToken || !canLink)
    throw InvalidRequest("Invalid/Can't link an account of type \"" + request.AccountType + "\" without a token");
  // The server can't verify who owns an ID.
  if (!context.HasTools) throw OutdatedRequest("STR_MISSED_ACCOUNT");
  LinkAccount(context, request.AccountType, request.AccountId, request.Overwrite, response);
}

void ExternalAccountLogout(RequestContext& context, const ExternalAccountLogoutRequest& request) {
  UnlinkAccount(context, request.AccountType == "fb" ? "facebook" : request.AccountType);
}

void RecoverAccount(RequestContext& context, const RecoverAccountRequest& request, RecoverAccountResponse& response) {
  std::string id = request.AccountId;
  // IDs begin with "P", but players may type it in lower case.
  if (id.starts_with('p')) id.front() = 'P';
  std::optional<std::string> ownerKey = context.Store.Read("public", id);
  std::optional<Server::Account> recoveredAccount = ownerKey ? ReadAccount(context.Store, *ownerKey) : std::nullopt;
  if (!recoveredAccount || request.RecoveryToken.empty() || request.RecoveryToken != RecoveryToken(*recoveredAccount)) {
    response.Error = "STR_USER_DATA_NOT_FOUND";
    return;
  }
  response.UseKey = recoveredAccount->Key;
  response.UseSessionKey = recoveredAccount->SessionKey;
  // The number of the next batch for this account. This device may have used other numbers before.
  response.LastResponseKey = recoveredAccount->NextRequestId;
}

void FindFacebookFriends(RequestContext& context, const FindFacebookFriendsRequest&,
                         FindFacebookFriendsResponse& response) {
  bool isSignedIn = context.Account.Logins.Contains("facebook");
  response.ResponseCode = isSignedIn ? response.RESPONSE_CODE_OK : response.RESPONSE_CODE_FACEBOOK_LOGIN_REQUIRED;
  if (isSignedIn) response.Friends = FriendsOf(context);
  context.CountForQuests(Tasks::findFacebookFriends);
}

void FriendInvite(RequestContext& context, const FriendInviteRequest&) { context.CountForQuests(Tasks::friendInvite); }

void AcceptInvite(RequestContext& context, const AcceptInviteRequest& request) {
  auto inviterKey = context.Store.Read("public", request.Inviter);
  // Players can be invited only once, and not by themselves.
  if (!inviterKey || *inviterKey == context.Account.Key || !context.Account.Inviter.empty()) return;
  context.Account.Inviter = request.Inviter;
  UpdateOtherAccount(context.Store, *inviterKey, [&](Server::Account& inviter) {
    inviter.InvitedFriends++;
    for (const auto& [id, task] : context.Data.InviteTasks) {
      int requiredFriends = std::max(1, std::atoi(task.taskParam.c_str()));
      if (inviter.InvitedFriends != requiredFriends) continue;  // Only the last required friend completes the task.
      Db::Reward reward{.Soft = task.RewardSC, .Hard = task.RewardHC};
      if (!task.RewardCard.empty()) reward.Units.Set(task.RewardCard, std::max(task.RewardAmount, 1));
      if (!task.RewardChest.empty()) reward += context.RollRewardFor(inviter, task.RewardChest);
      PostToInbox(inviter, context.Now, Usr::Data::InboxMessageTypes::PlainText,
                  Json::Object({{"text", "STR_INBOX_FRIEND_CAME"}}), reward);
    }
  });
}

}  // namespace

void ActionHandlers::AddAccountHandlers() {
  On(UserInfo);
  On(GetExperiments);
  On(UpdateTutorial);
  On(UpdatePrivacyPolicy);
  On(CheckAgreement);
  On(GetUserDetails);
  On(UpdateUserAvatar);
  On(ApplyCheat);
  On(DeleteInboxMessages);
  On(FacebookLogin);
  On(ExternalAccountLogin);
  On(ExternalAccountLogout);
  On(RecoverAccount);
  On(FindFacebookFriends);
  On(FriendInvite);
  On(AcceptInvite);
}

}  // namespace Server
