#include "app/experimentation.h"
#include "base/digest.h"
#include "base/text.h"
#include "data/chest_records.h"
#include "data/shop_records.h"
#include "data/writing.h"
#include "net/account_actions.h"
#include "net/sign_in_actions.h"
#include "server/clans.h"
#include "server/longest.h"
#include "server/pages.h"
#include "server/players.h"
#include "server/turn.h"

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
bool IsNearTheEnd(const Turn& turn) {
  auto lands = int(turn.Data.MapProgress.size());
  return lands > 0 && turn.Profile.Progress.MapLeague >= lands - 1;
}

// What players can say yes or no to, and where else they can have an account.
constexpr std::string_view services[] = {"facebook", "appsflyer", "onesignal"};
constexpr std::string_view otherAccounts[] = {"googleplaygames", "gamecenter"};

bool OwnsGear(const Turn& turn, const std::string& id) {
  const auto& owned = turn.Profile.UnlockedSummonerGear;
  return std::ranges::find(owned, id) != owned.end();
}

// Nobody can wear what isn't there, nor what they haven't paid for. What costs nothing belongs to everybody, and what
// they wear they can keep on: it may have been free once.
void CheckLook(const Turn& turn, const Lib::DbDictionary<std::string, std::string>& look) {
  constexpr size_t parts = 40;
  if (look.Size() > parts) throw Refusal("Invalid/Nobody wears so much");
  for (const auto& [part, piece] : look) {
    auto gear = std::ranges::find(turn.Data.SummonerGear, piece, &Db::SummonerGearDefinition::ID);
    bool isThere = gear != turn.Data.SummonerGear.end();
    bool isFree = isThere && gear->InShop && gear->SC == 0 && gear->HC == 0;
    bool isColor = part.ends_with("skin_color") && !isThere && piece.size() <= Longest::LookPart;
    const std::string* worn = turn.Profile.Customization.SpriteOptions.Find(part);
    bool isWorn = worn && *worn == piece;
    if (part.size() > Longest::LookPart || (!piece.empty() && !isColor && !isFree && !isWorn && !OwnsGear(turn, piece)))
      throw Refusal("Invalid/The player can't wear \"" + piece + "\"");
  }
}

void SignOut(Turn& turn, const std::string& kind) {
  const std::string* id = turn.Account.Logins.Find(kind);
  if (!id) return;
  for (const char* record : {"login", "proof"}) turn.Store.Delete(record, kind + "/" + *id);
  turn.Account.Logins.Remove(kind);
}

// The account that an id of another service leads to.
void SignIn(Turn& turn, const std::string& kind, const std::string& id, const std::string& overwrite,
            ExternalAccountLoginResponse& answer) {
  if (id.empty() || id.size() > Longest::AccountId) throw Refusal("Invalid/No account id came");
  std::string login = kind + "/" + id;
  std::optional<std::string> owner = turn.Store.Read("login", login);
  std::optional<Server::Account> other =
      owner && *owner != turn.Account.Key ? ReadAccount(turn.Store, *owner) : std::nullopt;
  if (!other || overwrite == "True") {  // The device's player is the one from now on.
    if (other) ChangeOther(turn.Store, *owner, [&](Server::Account& other) { other.Logins.Remove(kind); });
    const std::string* earlier = turn.Account.Logins.Find(kind);
    if (earlier && *earlier != id) SignOut(turn, kind);
    turn.Store.Write("login", login, turn.Account.Key);
    turn.Account.Logins.Set(kind, id);
    return;
  }
  if (overwrite.empty()) {
    answer.NeedsDecision = true;
    answer.PreviousUserInfo = PublicInfo(turn, *other);
    return;
  }
  answer.UseKey = other->Key;
  answer.UseSessionKey = other->SessionKey;
  answer.LastResponseKey = other->NextRequestId;
}

// These two are learnt with a victory. A game that was closed at that moment never said so, and until somebody does the
// player can't give up any fight.
void FinishFirstLessons(Turn& turn) {
  for (const Db::TutorialStep& step : turn.Data.TutorialFlow) {
    bool endsWithVictory = step.Id == "TutOneMission" || step.Id == "Lightning";
    if (!endsWithVictory || !turn.User.IsMissionFinished(step.Condition1)) continue;
    for (auto& [part, isDone] : turn.Profile.Tutorial) isDone |= Extensions::SameInAnyCase(step.Id, part);
  }
}

void UserInfo(Turn& turn, const UserInfoRequest&) {
  int earned = 0;  // At the offer wall. They closed the game before they took it.
  for (int gems : std::exchange(turn.Account.UnclaimedGems, {})) earned += gems;
  if (earned > 0)
    Post(turn.Account, turn.Now, Usr::Data::InboxMessageTypes::PlainText,
         Json::Object({{"text", "STR_OFFER_WALL_DESC"}}), {.Hard = earned});
  auto& sessions = turn.Profile.AnalyticsData;
  if (sessions.LastSessionStartTimestamp > 0)
    sessions.TotalTimeInGameInPreviousSessions +=
        std::min<int64_t>(turn.Now - sessions.LastSessionStartTimestamp, Hour);
  sessions.LastSessionStartTimestamp = turn.Now;
  sessions.SessionNumber++;
  turn.Account.ArenaFight.clear();  // They didn't leave it: their phone may have gone dark.
  FinishFirstLessons(turn);
}

void GetExperiments(Turn& turn, const GetExperimentsRequest& ask, GetExperimentsResponse& answer) {
  std::string more = "," + std::string(turn.Features) + ",";
  for (const std::string& name : ask.Experiments) {
    if (std::ranges::count(Experimentation::All, name) == 0) continue;
    bool isUsual =
        std::ranges::find(featuresOn, name) != std::end(featuresOn) && more.find(",-" + name + ",") == more.npos;
    bool isNeeded = name == Experimentation::RepeatableMissions && IsNearTheEnd(turn);
    bool isOver = name == Experimentation::ChooseAvatar && turn.Account.HasChosenLook;
    answer.experiments.Set(name, !isOver && (isUsual || isNeeded || more.find("," + name + ",") != more.npos));
  }
}

void UpdateTutorial(Turn& turn, const UpdateTutorialRequest& ask) {
  for (const auto& [part, isDone] : ask.Tutorial) {
    auto isThis = [&](const Db::TutorialStep& step) {  // Only their first capital gets lost on the way.
      return !part.empty() && Extensions::SameInAnyCase(step.Id, part) && part.ends_with(step.Id.substr(1));
    };
    if (std::ranges::any_of(turn.Data.TutorialFlow, isThis)) turn.Profile.Tutorial.Set(part, isDone);
  }
}

void UpdatePrivacyPolicy(Turn& turn, const UpdatePrivacyPolicyRequest& ask) {
  for (const auto& [service, isGranted] : ask.Services) {
    if (std::ranges::find(services, service) == std::end(services))
      throw Refusal("Invalid/There is no service \"" + service + "\"");
    turn.Account.Consents.Set(service, isGranted);
  }
}

void CheckAgreement(Turn&, const CheckAgreementRequest&, CheckAgreementResponse& answer) {
  answer.AgreementTimeStamp = TermsOf;
}

void GetUserDetails(Turn& turn, const GetUserDetailsRequest& ask, GetUserDetailsResponse& answer) {
  answer.Info = FindPlayer(turn, ask.Key);
}

void UpdateUserAvatar(Turn& turn, const UpdateUserAvatarRequest& ask, UpdateUserAvatarResponse& answer) {
  bool isFine = ask.UserNick.empty() || ask.UserNick == turn.Profile.Name || Usr::Writing::IsPlayerName(ask.UserNick);
  answer.UserNick = isFine ? "OK" : "STR_WRONG_NICKNAME";
  if (!isFine) return;
  auto& look = turn.Profile.Customization;
  auto clothes = look.SpriteOptions;  // Those of the other body stay in the wardrobe.
  for (const auto& [part, piece] : ask.SpriteOptions) clothes.Set(part, piece);
  CheckLook(turn, clothes);
  if (!ask.UserNick.empty()) turn.Profile.Name = ask.UserNick;
  Json before = WriteRecord(look);
  // A link may name any body. After an error the game would start anew, and follow it again.
  if (OwnsGear(turn, ask.BodyId)) look.BodyId = ask.BodyId;
  look.SpriteOptions = std::move(clothes);
  if (!(before == WriteRecord(look))) turn.Count(Tasks::customizeSummoner);
  turn.Account.HasChosenLook = true;
  turn.Renew();
  if (turn.Profile.ClanKey.empty()) return;
  ClanState clan = OwnClan(turn);
  Freshen(clan, turn.Now);
  WriteClan(turn.Store, clan);
}

void ApplyCheat(Turn& turn, const ApplyCheatRequest& ask) {
  if (!turn.HasTools) throw Refusal("JSON/This server runs without --tools on");
  if (ask.TestMissionId) WinAllBefore(turn.Data, turn.Account, *ask.TestMissionId);
  if (!ask.UnlockContent) return;
  auto& progress = turn.Profile.Progress;
  for (const auto& [id, mission] : turn.Data.Missions) {
    if (mission.MissionType != Db::MissionTypes::MapCamp) progress.CompletedMissions.insert(id);
  }
  for (const auto& [id, unit] : turn.Data.Units) {
    if (unit.InTheGame && !turn.User.FindCard(id)) turn.GiveCard(id, 1);
  }
  for (Usr::Data::Team& team : turn.Profile.Cards.Teams) {
    auto has = [&](const std::string& id) {
      return std::ranges::any_of(team, [&](const auto& slot) { return slot.second == id; });
    };
    auto next = turn.Profile.Cards.OwnedCards.begin();
    for (int slot = 0; slot < Usr::Data::CardTeams::MaxInTeam; slot++) {
      if (team.contains(slot) && !team[slot].empty()) continue;
      while (has(next->first)) ++next;
      team[slot] = next->first;
    }
  }
  turn.Give({.Soft = 100'000, .Hard = 10'000});
  turn.OpenAllEvents();
  for (const char* id : {"wooden_1", "silver_1", "golden_1"}) {  // As if they had won them in the arena.
    const Db::SlotChestDefinition* chest = turn.Data.SlotChests.Find(id);
    int slot = int(turn.Profile.ChestSlots.size());
    if (chest && slot < 3)
      turn.Profile.ChestSlots.push_back(
          {.SlotId = slot, .ChestId = id, .AdWatchesAvailable = chest->AdWatchesAvailable});
  }
}

void DeleteInboxMessages(Turn& turn, const DeleteInboxMessagesRequest& ask, DeleteInboxMessagesResponse& answer) {
  for (int id : ask.deleteIds) {
    auto message = turn.Profile.Inbox.Messages.find(id);
    if (message == turn.Profile.Inbox.Messages.end()) continue;
    bool isForSale = message->second->MessageType == int(Usr::Data::InboxMessageTypes::ShopOffer);
    if (const auto& gift = message->second->Reward; gift && !isForSale) {
      turn.Give(*gift);
      answer.Reward += *gift;
    }
    turn.Profile.Inbox.Messages.erase(message);
  }
}

// Other ways to the same player.

void FacebookLogin(Turn& turn, const FacebookLoginRequest& ask, ExternalAccountLoginResponse& answer) {
  // Only the network can say whose a token is. Here whoever tied an account first has shown the right one, and may
  // bring newer ones; who comes from another device must know the last of them.
  if (ask.AccessToken.empty()) throw Refusal("Invalid/Nobody has signed in");
  std::string login = "facebook/" + ask.AccountId, proof = MD5::Md5Sum(ask.AccessToken);
  const std::string* tied = turn.Account.Logins.Find("facebook");
  bool isTheirs = (tied && *tied == ask.AccountId) || !turn.Store.Read("login", login);
  if (!isTheirs && proof != turn.Store.Read("proof", login)) {
    // Nobody has asked for it when a game renews its token at the start, and nobody hears of it.
    answer.NeedsDecision = ask.Overwrite == "False";
    if (answer.NeedsDecision) return;
    throw Refusal("STR_FACEBOOK_EXPIRED_TOKEN");
  }
  SignIn(turn, "facebook", ask.AccountId, ask.Overwrite, answer);
  turn.Store.Write("proof", login, proof);
  turn.Renew();
}

void ExternalAccountLogin(Turn& turn, const ExternalAccountLoginRequest& ask, ExternalAccountLoginResponse& answer) {
  bool needsToken =
      ask.AccountType == "facebook" || turn.Store.Read("proof", ask.AccountType + "/" + ask.AccountId).has_value();
  bool isKnown = std::ranges::find(otherAccounts, ask.AccountType) != std::end(otherAccounts);
  if (needsToken || !isKnown) throw Refusal("Invalid/Nobody has signed in");
  // Only the service can say whose an id is, and nobody here can ask it.
  if (!turn.HasTools) throw Missed("STR_MISSED_ACCOUNT");
  SignIn(turn, ask.AccountType, ask.AccountId, ask.Overwrite, answer);
}

void ExternalAccountLogout(Turn& turn, const ExternalAccountLogoutRequest& ask) {
  SignOut(turn, ask.AccountType == "fb" ? "facebook" : ask.AccountType);
}

void RecoverAccount(Turn& turn, const RecoverAccountRequest& ask, RecoverAccountResponse& answer) {
  std::string id = ask.AccountId;
  if (id.starts_with('p')) id.front() = 'P';
  std::optional<std::string> owner = turn.Store.Read("public", id);
  std::optional<Server::Account> other = owner ? ReadAccount(turn.Store, *owner) : std::nullopt;
  if (!other || ask.RecoveryToken.empty() || ask.RecoveryToken != RecoveryToken(*other)) {
    answer.Error = "STR_USER_DATA_NOT_FOUND";
    return;
  }
  answer.UseKey = other->Key;
  answer.UseSessionKey = other->SessionKey;
  answer.LastResponseKey = other->NextRequestId;
}

void FindFacebookFriends(Turn& turn, const FindFacebookFriendsRequest&, FindFacebookFriendsResponse& answer) {
  bool isSignedIn = turn.Account.Logins.Contains("facebook");
  answer.ResponseCode = isSignedIn ? answer.RESPONSE_CODE_OK : answer.RESPONSE_CODE_FACEBOOK_LOGIN_REQUIRED;
  if (isSignedIn) answer.Friends = FriendsOf(turn);
  turn.Count(Tasks::findFacebookFriends);
}

void FriendInvite(Turn& turn, const FriendInviteRequest&) { turn.Count(Tasks::friendInvite); }

void AcceptInvite(Turn& turn, const AcceptInviteRequest& ask) {
  auto inviter = turn.Store.Read("public", ask.Inviter);
  if (!inviter || *inviter == turn.Account.Key || !turn.Account.Inviter.empty()) return;  // Once, by a friend.
  turn.Account.Inviter = ask.Inviter;
  ChangeOther(turn.Store, *inviter, [&](Server::Account& other) {
    other.FriendsBrought++;
    for (const auto& [id, task] : turn.Data.InviteTasks) {
      if (std::max(1, std::atoi(task.taskParam.c_str())) != other.FriendsBrought) continue;
      Db::Reward thanks{.Soft = task.RewardSC, .Hard = task.RewardHC};
      if (!task.RewardCard.empty()) thanks.Units.Set(task.RewardCard, std::max(task.RewardAmount, 1));
      if (!task.RewardChest.empty()) thanks += turn.UnpackFor(other, task.RewardChest);
      Post(other, turn.Now, Usr::Data::InboxMessageTypes::PlainText, Json::Object({{"text", "STR_INBOX_FRIEND_CAME"}}),
           thanks);
    }
  });
}

}  // namespace

void Rules::AddAccounts() {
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
