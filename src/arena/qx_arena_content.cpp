/*
 * Runs the arena section from its opening to the start of a battle. Load sends the requests and
 * fills in the chests and the league from the player's data. The responses arrive later in
 * `pvpCandidate` and `leaderboard`, where the fight and leaderboard buttons pick them up, and
 * `requestId` ties them to the latest Load. ActivateQuitButton switches between the open section
 * and whatever covers it. Battles against friends take a separate path, which checks the player's
 * cards, login and info window before it asks the server for a match.
 */
#include "arena/qx_arena_content.h"

#include <fmt/format.h>

#include <algorithm>

#include "arena/leaderboard_window.h"
#include "arena/league_window.h"
#include "battle/screens/matchmaker_window.h"
#include "battle/screens/versus_launcher.h"
#include "cards/random_deck_switcher.h"
#include "common/experimentation.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "framework/service_locator.h"
#include "net/battle_actions.h"
#include "net/leaderboard_actions.h"
#include "net/session.h"
#include "progress/arena_utils.h"
#include "res/resource_manager.h"
#include "services/services.h"
#include "social/facebook_windows.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Lib::Ui::UiManager;
namespace Key = KvUiConfig::DataKey;
namespace Window = KvUiConfig::Window;

constexpr auto FightLockName = "ArenaWindowController";

void QxArenaContentController::Created() {
  MainFrameMiddleController::Created();
  for (const Ref<ChestSlotController>& slot : ChestSlots) slot->SetQxArenaContent(*this);
  ArenaButton->Clicked.Add(this, [this] { OnArenaClick(); });
  if (ArenaInfoButton) ArenaInfoButton->Clicked.Add(this, [this] { OnArenaClick(); });
  // ShowLobbyBar hides the button bar under the same feature, so the two conditions have to stay
  // in step.
  Ground->SetLocalY(Player().HasFeature(Experimentation::LandingScreen) ? OffsetWithoutBar : 0);
  LeaderboardButton->Clicked.Add(this, [this] { OnLeaderboardClick(); });
  FightButton->Clicked.Add(this, [this] { OnFightClick(); });
  FacebookSyncButton->Clicked.Add(this, [this] { OnFacebookSyncClick(); });
  // The result of a real-time match may arrive after the player has returned to this section.
  Game().Session->OnProfileUpdated.Add<&QxArenaContentController::ShowLeague>(this);
}

// Opening and closing

void QxArenaContentController::Load() {
  RequestArenaData();
  ShowChests();
  ShowLeague();
  if (Summoner) Summoner->ShowPlayer();
  FacebookSyncButton->Owner()->SetActive(Player().HasFeature(Experimentation::FacebookSyncPvp));
  ArenaOpenChecker::PerformOnOpenPrechecks();
  // With the landing screen, BackToLandingButton takes the place of the quit button.
  // ActivateQuitButton makes the same choice.
  if (!Player().HasFeature(Experimentation::LandingScreen))
    View->InitQuitButton([this] { Context->WindowManager->OpenWindow(Window::QuitWindow); });
  // If a deep link leads here while the league list or a chest's details are open, the back key has to close those
  // first.
  ActivateQuitButton(!Owner()->FindInChildren<LeagueList>() && !Owner()->FindInChildren<ChestDetail>());
}

// If the lobby has a home page, the arena hides the lobby's button bar and has a back button instead.
static void ShowLobbyBar(bool isVisible) {
  // The main frame may not exist, in which case there is no bar to show or hide.
  Ref<Lib::Ui::MainFrameController> frame = UiManager::Current()->GetController<Lib::Ui::MainFrameController>();
  if (frame && Player().HasFeature(Experimentation::LandingScreen)) frame->SetButtonsVisible(isVisible);
}

void QxArenaContentController::Open() { ShowLobbyBar(false); }

// Load alone would keep the old leaderboard until the new one arrives, because RequestArenaData
// clears only the opponent. Here both are dropped at once.
void QxArenaContentController::Refresh() {
  pvpCandidate.reset();
  leaderboard.reset();
  Load();
}

void QxArenaContentController::Close() {
  // A deep link can close the section while the league list is open.
  if (leagueList && leagueList->Owner()->IsActiveSelf()) leagueList->Close();
  ShowLobbyBar(true);
  // Has to come after the league list is closed: the list's CloseAction calls
  // ActivateQuitButton(true), which would mark a closed section as uncovered.
  ActivateQuitButton(false);
}

// Besides the button, this sets what CanBeInterrupted returns: the section can be interrupted only
// while `state` is true.
void QxArenaContentController::ActivateQuitButton(bool state) {
  isCovered = !state;
  if (Player().HasFeature(Experimentation::LandingScreen)) BackToLandingButton->Owner()->SetActive(state);
  else View->ActivateQuitButton(state);
}

void QxArenaContentController::RequestArenaData() {
  Net::NetActions& actions = *Player().Actions;
  requestId++;  // Ignore responses to earlier requests.
  // Makes StartFight wait for the new opponent instead of using the one from the previous visit.
  pvpCandidate.reset();
  actions.DelayActions();  // Send both requests in one batch.
  RequestOpponent();
  actions.Leaderboards->GetLeaderboard(Net::Api::LeaderboardTypes::Cohort, std::string(Db::Globals::FIRST_ARENA),
                                       IfAlive(this, [this, id = requestId](const auto& response) {
                                         // The lambda holds the ID from the time of the request.
                                         // If Load runs again and raises `requestId` from 1 to 2,
                                         // a late response with ID 1 is dropped.
                                         if (requestId == id) leaderboard = response;
                                       }));
  actions.FlushActions();
}

// Doesn't raise `requestId` itself, so StartFight can ask for another opponent without
// invalidating a leaderboard request that is still under way. The caller clears `pvpCandidate`
// first.
void QxArenaContentController::RequestOpponent() {
  constexpr auto noMission = "";
  constexpr bool shouldRefresh = false, isOnMap = false, hasWatchedAd = false;
  auto onResponse = IfAlive(this, [this, id = requestId](const auto& response) {
    if (requestId == id) pvpCandidate = response;
  });
  Player().Actions->Battles->GetPvpCandidate(std::string(Db::Globals::FIRST_ARENA), shouldRefresh, noMission, isOnMap,
                                             hasWatchedAd, onResponse);
}

// Chests

void QxArenaContentController::ShowChests() {
  // -1 matches no slot, because slot IDs start at 0. Then no chest is presented as new.
  int newChestSlotId = Context->PersistentData->PopData<int>(Key::NewArenaChestIndex).value_or(-1);
  const std::vector<Usr::Data::ChestSlot>& slots = Player().Profile.ChestSlots;
  for (size_t i = 0; i < ChestSlots.size(); i++) {
    int slotId = int(i);
    // Slots are matched by ID and not by position, so the profile may list them in any order or
    // leave some out.
    auto slot = std::ranges::find(slots, slotId, &Usr::Data::ChestSlot::SlotId);
    // A chest that is missing from the game data is treated like an empty slot, so Convert never
    // sees an unknown chest ID.
    bool isKnown = slot != slots.end() && Player().Data.SlotChests.Find(slot->ChestId);
    ChestSlots[i]->Load(isKnown ? ChestsSlotDataConvertor::Convert(*slot) : QxChestSlotData(),
                        slotId == newChestSlotId);
  }
  // Comes after the loop because IsSomeChestUnlocking looks at the data of all slots. During the
  // loop, some would still hold their old state.
  RefreshLockedChests();
}

// Reads what the slots currently show, not the profile, so the answer is only as recent as their
// last Load.
bool QxArenaContentController::IsSomeChestUnlocking() const {
  return std::ranges::any_of(
      ChestSlots, [](const Ref<ChestSlotController>& slot) { return slot->Data().State == QxArenaDefs::Unlocking; });
}

void QxArenaContentController::RefreshLockedChests() {
  for (const Ref<ChestSlotController>& slot : ChestSlots) slot->RefreshLockedState();
}

// League

void QxArenaContentController::ShowLeague() {
  // Kept for the league list and the league window, which open at this league. It also runs on
  // profile updates, so trophies won in a late match are taken into account.
  currentLeagueIndex = ArenaUtils::GetCurrentLeagueIndex(Db::Globals::FIRST_ARENA);
  SetLeagueTitle();
  LeagueEmblem::Show(LeagueImageContainer, currentLeagueIndex);
}

void QxArenaContentController::SetLeagueTitle() {
  // Looks up the league again instead of using `currentLeagueIndex`, because a change of language
  // can call this before ShowLeague has set that field.
  int index = ArenaUtils::GetCurrentLeagueIndex(Db::Globals::FIRST_ARENA);
  const Db::LeagueDefinition* league = ArenaUtils::GetLeagueDefinition(Db::Globals::FIRST_ARENA, index);
  LeagueNameText->SetText(league ? Translate(league->LeagueName) : "");
  // Indexes start at 0 but players count from 1, so index 3 is shown as 4.
  LeagueNumber->SetText(fmt::format("{} {}", Translate("STR_ARENA_UNIVERSAL_NAME"), index + 1));
}

void QxArenaContentController::OnArenaClick() {
  if (Player().HasFeature(Experimentation::NewArenaList)) OpenLeagueList();
  else OpenLeagueWindow();
}

void QxArenaContentController::OpenLeagueList() {
  // The list is created on the first tap and then reused, so its setup and CloseAction are needed
  // only once.
  if (!leagueList) {
    leagueList = Context->ResourceManager->Instantiate(LeagueListPrefab)->Get<LeagueList>();
    leagueList->Owner()->SetParent(ArenaListContainer, Engine::KeepTransform::Local);
    leagueList->Owner()->SetLocalScale(1);
    // Gives the back key to the section again, which undoes the ActivateQuitButton(false) below.
    leagueList->CloseAction = [this] { ActivateQuitButton(true); };
  }
  ActivateQuitButton(false);  // The list now handles the back key.
  leagueList->Open(currentLeagueIndex);
}

// Describes the next league, not the current one. The current league only supplies the start of
// the progress bar, and the bar is full when the trophies reach the next league's Start.
void QxArenaContentController::OpenLeagueWindow() {
  const Db::LeagueDefinition* league = ArenaUtils::GetLeagueDefinition(Db::Globals::FIRST_ARENA, currentLeagueIndex);
  int nextIndex = currentLeagueIndex + 1;
  const Db::LeagueDefinition* nextLeague = ArenaUtils::GetLeagueDefinition(Db::Globals::FIRST_ARENA, nextIndex);
  if (!league || !nextLeague) return;  // The player is in the highest league.
  LeagueWindowController::Params params{
      .LeagueName = Translate(nextLeague->LeagueName),
      .LeagueNumber = fmt::format("{} {}", Translate("STR_ARENA_UNIVERSAL_NAME"), nextIndex + 1),
      .LeagueIndex = nextIndex,
      .ActualTrophies = ArenaUtils::GetTrophies(Db::Globals::FIRST_ARENA),
      .NeededTrophies = nextLeague->Start,
      .MinLeagueTrophies = league->Start};
  Context->WindowManager->OpenWindow(Window::LeagueWindow, params);
}

void QxArenaContentController::OnLeaderboardClick() {
  // `leaderboard` is still empty if the response hasn't arrived. The window opens anyway and
  // receives the empty value.
  Context->WindowManager->OpenWindow(Window::LeaderboardWindow,
                                     LeaderboardWindowController::ArenaContentControllerParams{leaderboard});
}

// Battle

// Returns the text key of the message that explains why there is no free slot for another chest.
static const char* GetNoFreeSlotTextKey() {
  // A finished chest takes priority: if one chest is ready and another is opening, the message
  // mentions the ready one.
  if (QxArenaUtils::ArenaChestReadyCount() > 0) return "STR_CHESTSLOT_IS_READY";
  return QxArenaUtils::IsChestOpening() ? "STR_CHESTSLOT_IS_OPENING" : "STR_NO_FREE_CHESTSLOT";
}

void QxArenaContentController::OnFightClick() {
  // Ignores further taps while StartFight is waiting for an opponent.
  if (fightCoroutine.IsRunning()) return;
  // The message box may outlive this section, so its callback must do nothing once the section is
  // gone.
  auto runFight = IfAlive(this, [this] { fightCoroutine = Engine::Run(this, StartFight()); });
  if (QxArenaUtils::ExistsFreeSlot()) return runFight();
  UiMessageBox::OpenYesNoMessage(Translate(GetNoFreeSlotTextKey()), "STR_FIGHT", runFight);
}

// Usually the opponent was requested well before the tap, so the wait is skipped. It happens only
// if the response is still on its way.
Engine::Coroutine QxArenaContentController::StartFight() {
  if (!pvpCandidate) {
    // The lock belongs to this block, so input is free again before the versus window is launched.
    InputLock inputLock(FightLockName, InputLock::Spinner::Immediate);
    co_await Engine::Until([this] { return pvpCandidate.has_value(); });
  }
  VersusWindowLauncher::LaunchForArenaBattle(*pvpCandidate);  // Shows a message if no opponent was found.
  // A response can arrive without a candidate, so a filled `pvpCandidate` alone doesn't mean that
  // there is an opponent.
  if (pvpCandidate->Candidate) co_return;
  pvpCandidate.reset();  // Request another opponent for the next attempt.
  RequestOpponent();
}

// Real-time battles against friends from a social network

void QxArenaContentController::OnFacebookSyncClick() {
  constexpr bool showMessage = true;
  if (!RandomDeckSwitcher::MeetsCardRequirements(showMessage)) return;
  Ref<ISocialNetwork> network = Kelvar::AGame::Service<ISocialNetwork>();
  // A missing network service is handled like a player who isn't logged in.
  if (network && network->IsLoggedIn()) StartFacebookSyncPvp();
  else SignIn();
}

void QxArenaContentController::SignIn() {
  auto onLogin = IfAlive(this, [this](LoginFlow::Result result) {
    // Any other result ends the attempt silently, and the player has to tap the button again.
    // After a successful login, the card requirements aren't checked a second time.
    if (result == LoginFlow::Result::OK) StartFacebookSyncPvp();
  });
  Context->WindowManager->OpenWindow(Window::FacebookLoginWindow,
                                     FacebookLoginController::FacebookLoginParams{.OnLoginComplete = onLogin});
}

static void ShowInfo(const char* text, std::function<void()> onClose = {}) {
  FacebookSyncInfoController::FacebookSyncInfoParams params{std::move(onClose), text};
  UiManager::Current()->WindowManager.OpenWindow(Window::FacebookSyncInfoWindow, params);
}

// Runs twice for a player who hasn't seen the info window: the first call only shows it, and
// closing it calls this method again. The saved key then lets the second call reach the request.
void QxArenaContentController::StartFacebookSyncPvp() {
  if (!Context->DataSaver->HasKey(Key::SeenSyncPvpInfo))  // The info window saves this key.
    return ShowInfo("STR_PLAY_TOGETHER", IfAlive(this, [this] { StartFacebookSyncPvp(); }));
  // Captures nothing from the section, so the response can be handled even if the section no
  // longer exists. The two error flags are checked first, because BattleUrl is used only when
  // neither is set.
  auto onResponse = [](const Net::Api::StartSyncPvpMissionResponse& response) {
    if (response.NoFacebookFriends) return ShowInfo("STR_FACEBOOK_NO_FRIENDS");
    if (response.ExpiredFacebookToken)
      return UiMessageBox::OpenMessage("", Translate("STR_FACEBOOK_EXPIRED_TOKEN"),
                                       [] { FacebookLoginFlow::Start({}); });
    Game().WindowManager->OpenWindow(Window::SyncPvpMatchmakerWindow,
                                     SyncPvpMatchmakerController::SyncPvpMatchmakerParams{response.BattleUrl});
  };
  Player().Actions->Battles->StartFacebookSyncPvpMission(WithInputLock(onResponse));
}

}  // namespace App::Ui
