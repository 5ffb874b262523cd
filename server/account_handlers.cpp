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

// Signing in, the player's name and look, mail, and the ways to the same player from another device.
namespace Server {

using namespace Net::Api;

namespace {

// Features that are on for everybody. The real-time battle must be the same for both players, so no flag that changes
// it may differ between them.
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

// Whoever has won the last mission can play all of them again: nothing else is left on the map. The game asks when it
// starts, and some play through the last land without a pause, so it hears of that in the land before.
bool IsNearTheEnd(const RequestContext& context) {
  auto lands = int(context.Data.MapProgress.size());
  return lands > 0 && context.Profile.Progress.MapLeague >= lands - 1;
}

// What players can say yes or no to, and where else they can have an account.
constexpr std::string_view services[] = {"facebook", "appsflyer", "onesignal"};
constexpr std::string_view externalServices[] = {"googleplaygames", "gamecenter"};

bool OwnsGear(const RequestContext& context, const std::string& id) {
  const auto& owned = context.Profile.UnlockedSummonerGear;
  return std::ranges::find(owned, id) != owned.end();
}

// Nobody can wear what isn't there, nor what they haven't paid for. What costs nothing belongs to everybody, and what
// they wear they can keep on: it may have been free once.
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

// The account that an id of another service leads to.
void LinkAccount(RequestContext& context, const std::string& kind, const std::string& id, const std::string& overwrite,
                 ExternalAccountLoginResponse& answer) {
  if (id.empty() || id.size() > MaxLength::AccountId) throw InvalidRequest("Invalid/No account id came");
  std::string login = kind + "/" + id;
  std::optional<std::string> owner = context.Store.Read("login", login);
  std::optional<Server::Account> other =
      owner && *owner != context.Account.Key ? ReadAccount(context.Store, *owner) : std::nullopt;
  if (!other || overwrite == "True") {  // The device's player is the one from now on.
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

// These two are learnt with a victory. A game that was closed at that moment never said so, and until somebody does the
// player can't give up any fight.
void FinishFirstLessons(RequestContext& context) {
  for (const Db::TutorialStep& step : context.Data.TutorialFlow) {
    bool endsWithVictory = step.Id == "TutOneMission" || step.Id == "Lightning";
    if (!endsWithVictory || !context.User.IsMissionFinished(step.Condition1)) continue;
    for (auto& [part, isDone] : context.Profile.Tutorial) isDone |= Extensions::EqualsIgnoreCase(step.Id, part);
  }
}

void UserInfo(RequestContext& context, const UserInfoRequest&) {
  int earned = 0;  // At the offer wall. They closed the game before they took it.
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
  context.Account.ArenaFight.clear();  // They didn't leave it: their phone may have gone dark.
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
    auto isThis = [&](const Db::TutorialStep& step) {  // Only their first capital gets lost on the way.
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
  auto clothes = look.SpriteOptions;  // Those of the other body stay in the wardrobe.
  for (const auto& [part, piece] : ask.SpriteOptions) clothes.Set(part, piece);
  CheckClothes(context, clothes);
  if (!ask.UserNick.empty()) context.Profile.Name = ask.UserNick;
  Json before = WriteRecord(look);
  // A link may name any body. After an error the game would start anew, and follow it again.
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
  for (const char* id : {"wooden_1", "silver_1", "golden_1"}) {  // As if they had won them in the arena.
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

// Other ways to the same player.

void FacebookLogin(RequestContext& context, const FacebookLoginRequest& ask, ExternalAccountLoginResponse& answer) {
  // Only the network can say whose a token is. Here whoever tied an account first has shown the right one, and may
  // bring newer ones; who comes from another device must know the last of them.
  if (ask.AccessToken.empty()) throw InvalidRequest("Invalid/Nobody has signed in");
  std::string login = "facebook/" + ask.AccountId, proof = MD5::Md5Sum(ask.AccessToken);
  const std::string* tied = context.Account.Logins.Find("facebook");
  bool isTheirs = (tied && *tied == ask.AccountId) || !context.Store.Read("login", login);
  if (!isTheirs && proof != context.Store.Read("proof", login)) {
    // Nobody has asked for it when a game renews its token at the start, and nobody hears of it.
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
  // Only the service can say whose an id is, and nobody here can ask it.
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
  if (!inviter || *inviter == context.Account.Key || !context.Account.Inviter.empty()) return;  // Once, by a friend.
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
