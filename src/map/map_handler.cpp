#include "map/map_handler.h"

#include "app/experimentation.h"
#include "battle/screens/versus_launcher.h"
#include "data/data.h"
#include "data/user.h"
#include "kit/card_memory.h"
#include "map/league_windows.h"
#include "map/region_swiper.h"
#include "map/world_map.h"
#include "net/net_actions.h"
#include "progress/arena_utils.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace App::Map {

using Lib::Ui::UiManager;
using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;
namespace Windows = Ui::KvUiConfig::Window;

static UiManager& Screens() { return *UiManager::Current(); }

WorldMap& MapHandler::Map() const { return *Get<WorldMap>(); }
bool MapHandler::IsSwiping() const { return Get<MapRegionSwiper>()->IsSwiping; }

void MapHandler::OnMissionClick(const std::string& missionId) {
  if (IsSwiping()) return;
  Event{Types::Click, missionId}.Send();
  if (!Map().CanProcessTouchOnTheMap()) return;
  Map().SelectNewMission(missionId, [self = Ref(this), missionId] {
    if (self) self->StartMission(missionId);
  });
}

void MapHandler::OnPortraitClick() {
  if (!IsSwiping() && Map().CanProcessTouchOnTheMap()) Screens().WindowManager.OpenWindow(Windows::PlayerProfileWindow);
}

void MapHandler::StartMission(const std::string& missionId) {
  if (Player().Data.Missions[missionId].MissionType == Db::MissionTypes::MapPvp) StartPvpMission(missionId);
  else Ui::VersusWindowLauncher::LaunchForPveBattle(missionId);
}

void MapHandler::StartPvpMission(const std::string& missionId) {
  constexpr auto owner = "StartPvpMission";
  Screens().ShowNetActionLoading(false, owner);
  Player().Actions->GetPvpCandidate(Player().Data.Globals.MapArena, false, missionId, true, false,
                                    [missionId](const Net::Api::GetPvpCandidateResponse& reply) {
                                      Screens().HideNetActionLoading(owner);
                                      Ui::VersusWindowLauncher::LaunchForMapPvpBattle(missionId, reply);
                                    });
}

// The next league may want a player who has made a name in the arena.
void MapHandler::OnFinishButton() {
  const auto& leagues = Player().Data.MapProgress;
  auto next = size_t(WorldMapUtils::GetCurrentLeague());
  int required = next < leagues.size() ? leagues[next].at(0).UnlockedInLeague : 0;
  if (Ui::ArenaUtils::GetCurrentLeagueIndex(Db::Globals::FIRST_ARENA) < required) {
    Screens().WindowManager.OpenWindow(Windows::ChapterLockedWindow, required);
    return;
  }
  if (IsSwiping()) return;
  Event{Types::Click, "FinishLeagueButton"}.Send();
  if (!Map().CanProcessTouchOnTheMap()) return;
  constexpr auto owner = "OnFinishButton";
  Screens().ShowNetActionLoading(false, owner);
  Ui::Data::UserSnapshot::Save();
  Player().Actions->FinishMapLeague([self = Ref(this)](const Net::Api::FinishMapLeagueResponse& reply) {
    if (self) {
      self->OnFinishLeagueSucceeded();
      self->ShowLeagueReward(reply);
    }
    Screens().HideNetActionLoading(owner);
  });
}

void MapHandler::ShowLeagueReward(const Net::Api::FinishMapLeagueResponse& reply) {
  const Db::Reward& reward = reply.Reward;
  bool hasReward = !reward.Units.Empty() || reward.Soft > 0 || reward.Hard > 0;
  Ui::FinishChapterParams params{reward, reply.ChestType, [self = Ref(this), hasReward] {
                                   if (self) self->ShowLeagueIntro(hasReward);
                                 }};
  Screens().WindowManager.OpenWindow(Windows::FinishLeagueRewardWindow, params, {.AddBg = false});
}

void MapHandler::ShowLeagueIntro(bool openedFromChest) {
  int league = WorldMapUtils::GetCurrentLeague();
  Ui::LeagueIntroParam param{std::to_string(league), openedFromChest, WorldMapUtils::IsLeagueFinished(league)};
  auto window = Screens().WindowManager.OpenWindow(Windows::LeagueIntroWindow, param, {.AddBg = false});
  if (window) window->View->CloseStart.Add(this, [this](Lib::Ui::Window&) { GoOnToNextLeague(); });
}

void MapHandler::GoOnToNextLeague() {
  WorldMapUtils::ClearPlayedUnlockFinishButtonAnimation();
  WorldMapUtils::SaveLastSelectedMission(WorldMapUtils::GetLastUnlockedMainPathMissionId());
  Map().CancelAutomaticActions("versuswindow");
  if (!Player().HasFeature(Experimentation::LandingScreen)) return Map().AnimateToNextRegion(false);
  if (auto frame = Screens().GetController<Lib::Ui::MainFrameController>()) frame->SetButtonActive("Landing");
}

}  // namespace App::Map
