/*
 * Turns taps on the map into battles, windows and server requests. The tap handlers ignore taps
 * during a swipe and while the map doesn't accept touches. Finishing a league is a chain of
 * callbacks: the server's reply notifies the listeners and opens the reward window, that window's
 * callback opens the league introduction, and ContinueToNextLeague runs once the introduction
 * starts to close.
 */
#include "map/map_handler.h"

#include "battle/screens/versus_launcher.h"
#include "common/experimentation.h"
#include "data/data.h"
#include "data/globals.h"
#include "data/user.h"
#include "map/league_windows.h"
#include "map/region_swiper.h"
#include "map/world_map.h"
#include "net/battle_actions.h"
#include "progress/arena_utils.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/input_lock.h"

namespace App::Map {

using Lib::Ui::UiManager;
using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;
namespace Windows = Ui::KvUiConfig::Window;

static UiManager& GetUiManager() { return *UiManager::Current(); }

WorldMap& MapHandler::GetMap() const { return *Get<WorldMap>(); }
bool MapHandler::IsSwiping() const { return Get<MapRegionSwiper>()->IsSwiping; }

void MapHandler::OnMissionClick(const std::string& missionId) {
  if (IsSwiping()) return;
  // Sent before the touch check, so a tap that the map then refuses is still reported.
  Event{Types::Click, missionId}.Send();
  if (!GetMap().CanProcessTouchOnTheMap()) return;
  // The mission starts only when the map calls back. The callback uses this handler, hence
  // IfAlive.
  GetMap().SelectNewMission(missionId, IfAlive(this, [this, missionId] { StartMission(missionId); }));
}

void MapHandler::OnPortraitClick() {
  if (!IsSwiping() && GetMap().CanProcessTouchOnTheMap())
    GetUiManager().WindowManager.OpenWindow(Windows::PlayerProfileWindow);
}

void MapHandler::StartMission(const std::string& missionId) {
  if (Player().Data.Missions[missionId].MissionType == Db::MissionTypes::MapPvp) StartPvpMission(missionId);
  else Ui::VersusWindowLauncher::LaunchForPveBattle(missionId);
}

void MapHandler::StartPvpMission(const std::string& missionId) {
  // Copies the ID, since the caller's string may be gone when the reply arrives. It doesn't use
  // the handler, so no owner is passed to WithInputLock.
  auto openVersusWindow = [missionId](const auto& reply) {
    Ui::VersusWindowLauncher::LaunchForMapPvpBattle(missionId, reply);
  };
  constexpr bool shouldRefresh = false, isOnMap = true, hasWatchedAd = false;
  Player().Actions->Battles->GetPvpCandidate(Player().Data.Globals.MapArena, shouldRefresh, missionId, isOnMap,
                                             hasWatchedAd, Ui::WithInputLock(openVersusWindow, "StartPvpMission"));
}

// Finishes the league, unless the next one requires an arena league that the player hasn't reached yet.
void MapHandler::OnFinishButton() {
  if (IsSwiping() || !GetMap().CanProcessTouchOnTheMap()) return;
  const auto& leagues = Player().Data.MapProgress;
  auto nextLeagueIndex = size_t(WorldMapUtils::GetCurrentLeague());  // League numbers are 1-based, indexes 0-based.
  // The current league's number is also the next league's index: in league 3, index 3 is league 4,
  // whose first region holds the requirement. With only three leagues, index 3 is out of range and
  // the requirement is 0.
  int requiredArenaLeague = nextLeagueIndex < leagues.size() ? leagues[nextLeagueIndex].at(0).UnlockedInLeague : 0;
  if (Ui::ArenaUtils::GetCurrentLeagueIndex(Db::Globals::FIRST_ARENA) < requiredArenaLeague) {
    GetUiManager().WindowManager.OpenWindow(Windows::ChapterLockedWindow, requiredArenaLeague);
    return;
  }
  Event{Types::Click, "FinishLeagueButton"}.Send();
  // Saved before the request goes out, so the snapshot can't contain changes made by the reply.
  Ui::Data::UserSnapshot::Save();
  auto onFinished = [this](const auto& reply) {
    OnFinishLeagueSucceeded();
    ShowLeagueReward(reply);
  };
  Player().Actions->Battles->FinishMapLeague(Ui::WithInputLock(this, onFinished, "OnFinishButton"));
}

void MapHandler::ShowLeagueReward(const Net::Api::FinishMapLeagueResponse& reply) {
  const Db::Reward& reward = reply.Reward;
  // Computed now and copied into the callback, because the reply is only a reference and may be
  // gone when the window calls back.
  bool hasReward = !reward.Units.Empty() || reward.Soft > 0 || reward.Hard > 0;
  Ui::FinishChapterParams params{reward, reply.ChestType,
                                 IfAlive(this, [this, hasReward] { ShowLeagueIntro(hasReward); })};
  GetUiManager().WindowManager.OpenWindow(Windows::FinishLeagueRewardWindow, params, {.AddBg = false});
}

void MapHandler::ShowLeagueIntro(bool openedFromChest) {
  int league = WorldMapUtils::GetCurrentLeague();
  // If there is a next league, it has already become the current one, and isn't finished yet.
  bool isLastChapter = WorldMapUtils::IsLeagueFinished(league);
  Ui::LeagueIntroParam param{std::to_string(league), openedFromChest, isLastChapter};
  auto window = GetUiManager().WindowManager.OpenWindow(Windows::LeagueIntroWindow, param, {.AddBg = false});
  if (window) window->View->CloseStart.Add(this, [this](Lib::Ui::Window&) { ContinueToNextLeague(); });
}

void MapHandler::ContinueToNextLeague() {
  WorldMapUtils::ClearPlayedUnlockFinishButtonAnimation();
  WorldMapUtils::SaveLastSelectedMission(WorldMapUtils::GetLastUnlockedMainPathMissionId());
  GetMap().CancelAutomaticActions("versuswindow");
  bool hasLanding = Player().HasFeature(Experimentation::LandingScreen);
  // The lobby's home page unlocks the next league and opens its map. If there is no next league, AnimateToNextRegion
  // only hides the portal.
  bool isMapFinished = WorldMapUtils::IsLeagueFinished(WorldMapUtils::GetCurrentLeague());
  constexpr bool instant = false;
  // With a landing screen and another league to play, only the Landing button is activated. With a
  // landing screen and a finished map, both steps run. Without a landing screen, only the map
  // animation does.
  if (isMapFinished || !hasLanding) GetMap().AnimateToNextRegion(instant);
  if (!hasLanding) return;
  if (auto frame = GetUiManager().GetController<Lib::Ui::MainFrameController>()) frame->SetButtonActive("Landing");
}

}  // namespace App::Map
