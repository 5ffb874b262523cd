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

// Signing in, the player's name and look, the inbox, linked accounts, and account recovery.
namespace Server {

using namespace Net::Api;

namespace {

// Features that are on for everybody. Real-time battles must be the same for both players, so features that change them
// mustn't differ between players.
constexpr std::string_view featuresOn[] = {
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

// After the last mission, players can repeat all missions, because nothing else is left on the map. The game asks for
// its features only when it starts, and some players finish the last league without a break. So this feature is
// switched on one league earlier.
bool IsNearTheEnd(const RequestContext& context) {
  auto lands = int(context.Data.MapProgress.size());
  return lands > 0 && context.Profile.Progress.MapLeague >= lands - 1;
}

// The services to which players can consent, and the services with which they can link their account.
constexpr std::string_view services[] = {"facebook", "appsflyer", "onesignal"};
constexpr std::string_view externalServices[] = {"googleplaygames", "gamecenter"};

bool OwnsGear(const RequestContext& context, const std::string& id) {
  const auto& owned = context.Profile.UnlockedSummonerGear;
  return std::ranges::find(owned, id) != owned.end();
}

// Throws an InvalidRequest if the player wears something that doesn't exist or that they haven't paid for. Free clothes
// belong to everybody. Players can keep on what they are wearing, because it may have been free when they put it on.
void CheckClothes(const RequestContext& context, const Lib::DbDictionary<std::string, std::string>& look) {
  constexpr size_t parts = 40;
  if (look.Size() > parts) throw InvalidRequest("Invalid/Nobody wears so much");
  for (const auto& [part, piece] : look) {
    auto gear = std::ranges::find(context.Data.SummonerGear, piece, &Db::SummonerGearDefinition::ID);
    bool isThere = gear != context.Data.SummonerGear.end();
    bool isFree = isThere && gear->InShop && gear->SC == 0 && gear->HC == 0;
    bool isColor = part.ends_with("skin_color") && !isThere && piece.size() <= MaxLength::LookPart;
    const std::string* worn = context.Profile.Customization.SpriteOptions.Find(part);
    bool isWorn = worn && *worn == piece;
    if (part.size() > MaxLength::LookPart ||
        (!piece.empty() && !isColor && !isFree && !isWorn && !OwnsGear(context, piece)))
      throw InvalidRequest("Invalid/The player can't wear \"" + piece + "\"");
  }
}

void UnlinkAccount(RequestContext& context, const std::string& kind) {
  const std::string* id = context.Account.Logins.Find(kind);
  if (!id) return;
  for (const char* record : {"login", "proof"}) context.Store.Delete(record, kind + "/" + *id);
  context.Account.Logins.Remove(kind);
}

// Links the account with an id of another service. If that id belongs to another account, the player has to choose
// between the two: the answer either asks for the decision, or contains the keys of the other account.
void LinkAccount(RequestContext& context, const std::string& kind, const std::string& id, const std::string& overwrite,
                 ExternalAccountLoginResponse& answer) {
  if (id.empty() || id.size() > MaxLength::AccountId) throw InvalidRequest("Invalid/No account id came");
  std::string login = kind + "/" + id;
  std::optional<std::string> owner = context.Store.Read("login", login);
  std::optional<Server::Account> other =
      owner && *owner != context.Account.Key ? ReadAccount(context.Store, *owner) : std::nullopt;
  if (!other || overwrite == "True") {  // From now on, the id belongs to the player who has sent this.
    if (other) UpdateOtherAccount(context.Store, *owner, [&](Server::Account& other) { other.Logins.Remove(kind); });
    const std::string* earlier = context.Account.Logins.Find(kind);
    if (earlier && *earlier != id) UnlinkAccount(context, kind);
    context.Store.Write("login", login, context.Account.Key);
    context.Account.Logins.Set(kind, id);
    return;
  }
  if (overwrite.empty()) {
    answer.NeedsDecision = true;
    answer.PreviousUserInfo = PublicInfo(context, *other);
    return;
  }
  answer.UseKey = other->Key;
  answer.UseSessionKey = other->SessionKey;
  answer.LastResponseKey = other->NextRequestId;
}

// These two lessons end with a victory. If the game was closed at that moment, it has never reported the end of the
// lesson, and until then the player can't give up a battle.
void FinishFirstLessons(RequestContext& context) {
  for (const Db::TutorialStep& step : context.Data.TutorialFlow) {
    bool endsWithVictory = step.Id == "TutOneMission" || step.Id == "Lightning";
    if (!endsWithVictory || !context.User.IsMissionFinished(step.Condition1)) continue;
    for (auto& [part, isDone] : context.Profile.Tutorial) isDone |= Extensions::EqualsIgnoreCase(step.Id, part);
  }
}

void UserInfo(RequestContext& context, const UserInfoRequest&) {
  int earned = 0;  // Gems from the offer wall. The game was closed before the player could claim them.
  for (int gems : std::exchange(context.Account.UnclaimedGems, {})) earned += gems;
  if (earned > 0)
    PostToInbox(context.Account, context.Now, Usr::Data::InboxMessageTypes::PlainText,
                Json::Object({{"text", "STR_OFFER_WALL_DESC"}}), {.Hard = earned});
  auto& sessions = context.Profile.AnalyticsData;
  if (sessions.LastSessionStartTimestamp > 0)
    sessions.TotalTimeInGameInPreviousSessions +=
        std::min<int64_t>(context.Now - sessions.LastSessionStartTimestamp, Hour);
  sessions.LastSessionStartTimestamp = context.Now;
  sessions.SessionNumber++;
  // A battle that was interrupted by a restart doesn't count as a defeat: the battery may have been empty.
  context.Account.ArenaFight.clear();
  FinishFirstLessons(context);
}

void GetExperiments(RequestContext& context, const GetExperimentsRequest& ask, GetExperimentsResponse& answer) {
  std::string more = "," + std::string(context.Features) + ",";
  for (const std::string& name : ask.Experiments) {
    if (std::ranges::count(Experimentation::All, name) == 0) continue;
    bool isUsual =
        std::ranges::find(featuresOn, name) != std::end(featuresOn) && more.find(",-" + name + ",") == more.npos;
    bool isNeeded = name == Experimentation::RepeatableMissions && IsNearTheEnd(context);
    bool isOver = name == Experimentation::ChooseAvatar && context.Account.HasChosenLook;
    answer.experiments.Set(name, !isOver && (isUsual || isNeeded || more.find("," + name + ",") != more.npos));
  }
}

void UpdateTutorial(RequestContext& context, const UpdateTutorialRequest& ask) {
  for (const auto& [part, isDone] : ask.Tutorial) {
    // Their ids differ only in the first letter, which becomes a small one when it is sent.
    auto isThis = [&](const Db::TutorialStep& step) {
      return !part.empty() && Extensions::EqualsIgnoreCase(step.Id, part) && part.ends_with(step.Id.substr(1));
    };
    if (std::ranges::any_of(context.Data.TutorialFlow, isThis)) context.Profile.Tutorial.Set(part, isDone);
  }
}

void UpdatePrivacyPolicy(RequestContext& context, const UpdatePrivacyPolicyRequest& ask) {
  for (const auto& [service, isGranted] : ask.Services) {
    if (std::ranges::find(services, service) == std::end(services))
      throw InvalidRequest("Invalid/There is no service \"" + service + "\"");
    context.Account.Consents.Set(service, isGranted);
  }
}

void CheckAgreement(RequestContext&, const CheckAgreementRequest&, CheckAgreementResponse& answer) {
  answer.AgreementTimeStamp = TermsUpdatedAt;
}

void GetUserDetails(RequestContext& context, const GetUserDetailsRequest& ask, GetUserDetailsResponse& answer) {
  answer.Info = FindPlayer(context, ask.Key);
}

void UpdateUserAvatar(RequestContext& context, const UpdateUserAvatarRequest& ask, UpdateUserAvatarResponse& answer) {
  bool isFine =
      ask.UserNick.empty() || ask.UserNick == context.Profile.Name || Usr::PlayerText::IsPlayerName(ask.UserNick);
  answer.UserNick = isFine ? "OK" : "STR_WRONG_NICKNAME";
  if (!isFine) return;
  auto& look = context.Profile.Customization;
  auto clothes = look.SpriteOptions;  // Clothes for the other body are kept.
  for (const auto& [part, piece] : ask.SpriteOptions) clothes.Set(part, piece);
  CheckClothes(context, clothes);
  if (!ask.UserNick.empty()) context.Profile.Name = ask.UserNick;
  Json before = WriteRecord(look);
  // A link can contain any body. This isn't an error, because after an error the game would restart and follow the link
  // again.
  if (OwnsGear(context, ask.BodyId)) look.BodyId = ask.BodyId;
  look.SpriteOptions = std::move(clothes);
  if (!(before == WriteRecord(look))) context.Count(Tasks::customizeSummoner);
  context.Account.HasChosenLook = true;
  context.Refresh();
  if (context.Profile.ClanKey.empty()) return;
  ClanState clan = RefreshOwnClan(context);
  MarkUpdated(clan, context.Now);
  WriteClan(context.Store, clan);
}

void ApplyCheat(RequestContext& context, const ApplyCheatRequest& ask) {
  if (!context.HasTools) throw InvalidRequest("JSON/This server runs without --tools on");
  if (ask.TestMissionId) CompleteMissionsBefore(context.Data, context.Account, *ask.TestMissionId);
  if (!ask.UnlockContent) return;
  auto& progress = context.Profile.Progress;
  for (const auto& [id, mission] : context.Data.Missions) {
    if (mission.MissionType != Db::MissionTypes::MapCamp) progress.CompletedMissions.insert(id);
  }
  for (const auto& [id, unit] : context.Data.Units) {
    if (unit.InTheGame && !context.User.FindCard(id)) context.GiveCard(id, 1);
  }
  for (Usr::Data::Team& team : context.Profile.Cards.Teams) {
    auto has = [&](const std::string& id) {
      return std::ranges::any_of(team, [&](const auto& slot) { return slot.second == id; });
    };
    auto next = context.Profile.Cards.OwnedCards.begin();
    for (int slot = 0; slot < Usr::Data::CardTeams::MaxInTeam; slot++) {
      if (team.contains(slot) && !team[slot].empty()) continue;
      while (has(next->first)) ++next;
      team[slot] = next->first;
    }
  }
  context.GiveReward({.Soft = 100'000, .Hard = 10'000});
  context.OpenAllEvents();
  for (const char* id : {"wooden_1", "silver_1", "golden_1"}) {  // As if the player had won them in the arena.
    const Db::SlotChestDefinition* chest = context.Data.SlotChests.Find(id);
    int slot = int(context.Profile.ChestSlots.size());
    if (chest && slot < 3)
      context.Profile.ChestSlots.push_back(
          {.SlotId = slot, .ChestId = id, .AdWatchesAvailable = chest->AdWatchesAvailable});
  }
}

void DeleteInboxMessages(RequestContext& context, const DeleteInboxMessagesRequest& ask,
                         DeleteInboxMessagesResponse& answer) {
  for (int id : ask.deleteIds) {
    auto message = context.Profile.Inbox.Messages.find(id);
    if (message == context.Profile.Inbox.Messages.end()) continue;
    bool isForSale = message->second->MessageType == int(Usr::Data::InboxMessageTypes::ShopOffer);
    if (const auto& gift = message->second->Reward; gift && !isForSale) {
      context.GiveReward(*gift);
      answer.Reward += *gift;
    }
    context.Profile.Inbox.Messages.erase(message);
  }
}

// Linked accounts and account recovery.

void FacebookLogin(RequestContext& context, const FacebookLoginRequest& ask, ExternalAccountLoginResponse& answer) {
  // Only the social network knows who owns a token, and this server can't ask it. So the player who has linked the
  // account first is trusted, and can replace the token with a newer one. Other players must send the latest token.
  if (ask.AccessToken.empty()) throw InvalidRequest("Invalid/Nobody has signed in");
  std::string login = "facebook/" + ask.AccountId, proof = MD5::Md5Sum(ask.AccessToken);
  const std::string* tied = context.Account.Logins.Find("facebook");
  bool isTheirs = (tied && *tied == ask.AccountId) || !context.Store.Read("login", login);
  if (!isTheirs && proof != context.Store.Read("proof", login)) {
    // The game renews its token when it starts. The player hasn't asked for that, so there must not be an error
    // message.
    answer.NeedsDecision = ask.Overwrite == "False";
    if (answer.NeedsDecision) return;
    throw InvalidRequest("STR_FACEBOOK_EXPIRED_TOKEN");
  }
  LinkAccount(context, "facebook", ask.AccountId, ask.Overwrite, answer);
  context.Store.Write("proof", login, proof);
  context.Refresh();
}

void ExternalAccountLogin(RequestContext& context, const ExternalAccountLoginRequest& ask,
                          ExternalAccountLoginResponse& answer) {
  bool needsToken =
      ask.AccountType == "facebook" || context.Store.Read("proof", ask.AccountType + "/" + ask.AccountId).has_value();
  bool isKnown = std::ranges::find(externalServices, ask.AccountType) != std::end(externalServices);
  if (needsToken || !isKnown) throw InvalidRequest("Invalid/Nobody has signed in");
  // Only the service knows who owns an id, and this server can't ask it.
  if (!context.HasTools) throw OutdatedRequest("STR_MISSED_ACCOUNT");
  LinkAccount(context, ask.AccountType, ask.AccountId, ask.Overwrite, answer);
}

void ExternalAccountLogout(RequestContext& context, const ExternalAccountLogoutRequest& ask) {
  UnlinkAccount(context, ask.AccountType == "fb" ? "facebook" : ask.AccountType);
}

void RecoverAccount(RequestContext& context, const RecoverAccountRequest& ask, RecoverAccountResponse& answer) {
  std::string id = ask.AccountId;
  if (id.starts_with('p')) id.front() = 'P';
  std::optional<std::string> owner = context.Store.Read("public", id);
  std::optional<Server::Account> other = owner ? ReadAccount(context.Store, *owner) : std::nullopt;
  if (!other || ask.RecoveryToken.empty() || ask.RecoveryToken != RecoveryToken(*other)) {
    answer.Error = "STR_USER_DATA_NOT_FOUND";
    return;
  }
  answer.UseKey = other->Key;
  answer.UseSessionKey = other->SessionKey;
  answer.LastResponseKey = other->NextRequestId;
}

void FindFacebookFriends(RequestContext& context, const FindFacebookFriendsRequest&,
                         FindFacebookFriendsResponse& answer) {
  bool isSignedIn = context.Account.Logins.Contains("facebook");
  answer.ResponseCode = isSignedIn ? answer.RESPONSE_CODE_OK : answer.RESPONSE_CODE_FACEBOOK_LOGIN_REQUIRED;
  if (isSignedIn) answer.Friends = FriendsOf(context);
  context.Count(Tasks::findFacebookFriends);
}

void FriendInvite(RequestContext& context, const FriendInviteRequest&) { context.Count(Tasks::friendInvite); }

void AcceptInvite(RequestContext& context, const AcceptInviteRequest& ask) {
  auto inviter = context.Store.Read("public", ask.Inviter);
  // Players can be invited only once, and not by themselves.
  if (!inviter || *inviter == context.Account.Key || !context.Account.Inviter.empty()) return;
  context.Account.Inviter = ask.Inviter;
  UpdateOtherAccount(context.Store, *inviter, [&](Server::Account& other) {
    other.FriendsBrought++;
    for (const auto& [id, task] : context.Data.InviteTasks) {
      if (std::max(1, std::atoi(task.taskParam.c_str())) != other.FriendsBrought) continue;
      Db::Reward thanks{.Soft = task.RewardSC, .Hard = task.RewardHC};
      if (!task.RewardCard.empty()) thanks.Units.Set(task.RewardCard, std::max(task.RewardAmount, 1));
      if (!task.RewardChest.empty()) thanks += context.UnpackFor(other, task.RewardChest);
      PostToInbox(other, context.Now, Usr::Data::InboxMessageTypes::PlainText,
                  Json::Object({{"text", "STR_INBOX_FRIEND_CAME"}}), thanks);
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
