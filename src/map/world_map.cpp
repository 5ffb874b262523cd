#include "map/world_map.h"

#include <algorithm>

#include "battle/screens/versus_launcher.h"
#include "data/data.h"
#include "engine/core/frame_time.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "kit/card_memory.h"
#include "map/region_swiper.h"
#include "motion/visual_utils.h"
#include "net/net_actions.h"
#include "res/sound_manager.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"

namespace App::Map {

using Lib::Ui::UiManager;
using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;

namespace {

constexpr float EntranceSeconds = 0.2F, EntranceWay = 5;
constexpr auto RegionIntroduction = "RegionIntroduction";

UiManager& Ui() { return *UiManager::Current(); }
const Usr::User& Player() { return *Ui().Context.User; }

// The screen takes no touch as long as this stands.
class Busy {
public:
  explicit Busy(std::string owner) : owner(std::move(owner)) { Ui().ShowNetActionLoading(true, this->owner); }
  Busy(const Busy&) = delete;
  ~Busy() {
    if (UiManager::Current()) Ui().HideNetActionLoading(owner);
  }

private:
  std::string owner;
};

// Each region introduces itself once, unless somebody has won there already.
bool IsToIntroduce(const LeagueTierPair& at) {
  for (const Db::Mission* mission : WorldMapUtils::GetMissionDefinitionFor(at.LeagueIndex, at.TierIndex, {Db::MissionTypes::MapCamp, Db::MissionTypes::MapMain, Db::MissionTypes::MapPvp})) {
    if (Player().IsMissionFinished(mission->Id)) return false;
  }
  std::vector<std::string> seen = Ui::Data::NewUnitsHelper::Load(RegionIntroduction);
  std::string tier = std::to_string(at.TierIndex);
  if (std::ranges::count(seen, tier) > 0) return false;
  seen.push_back(tier);
  Ui::Data::NewUnitsHelper::Save(RegionIntroduction, seen);
  return true;
}

}  // namespace

void WorldMap::Created() { Event::Register<&WorldMap::OnUiEvent>(this); }
void WorldMap::Destroyed() { Event::Unregister<&WorldMap::OnUiEvent>(this); }

void WorldMap::Show(bool show) {
  if (show && !region) {
    LeagueTierPair at = WorldMapUtils::ResolveCurrentRegion();
    Set(at.LeagueIndex, at.TierIndex);
  }
  SetMapActive(show);
}

void WorldMap::SetMapActive(bool isActive) {
  active = isActive;
  Camera->SetEnabled(isActive);
}

void WorldMap::CancelAutomaticActions(const std::string& name) {
  if (name == "versuswindow") automaticWindowOpen = false;
}

void WorldMap::Set(int league, int tier) {
  if (region && current == LeagueTierPair{league, tier}) return;
  if (region) region->Owner()->Destroy();
  current = {league, tier};
  const Db::ProgressTile& tile = Player().Data.MapProgress.at(static_cast<size_t>(league - 1)).at(static_cast<size_t>(tier - 1));
  Ref<Engine::Object> original = Engine::World::Current().Templates.Load("Prefabs/Map/Leagues/" + tile.MapId);
  region = Engine::Instantiate(original, Owner())->Get<MapRegionController>();
  region->Init(Player(), league, tier);
  for (const Ref<BaseMission>& pin : region->GetMissions()) pin->OnClick.Add<&WorldMap::OnMissionClick>(this);

  // As wide as the region. Long phones show a little more, and look lower, so that the lobby's bar hides no pin.
  bool isLong = Engine::Screen.IsUltraWide();
  Camera->Size = (MapRegionController::Width + (isLong ? 2 : 0)) / (2 * Camera->Aspect());
  Camera->Owner()->SetLocalY(isLong ? -0.4F : 0);
  Engine::Run(this, Arrive());
}

Engine::Routine WorldMap::Arrive() {
  Ref<Engine::Object> shown = region->Owner();
  std::string won = WorldMapUtils::GetLastFinishedMissionId(), next = WorldMapUtils::GetLastUnlockedMainPathMissionId();
  bool isNews = !won.empty() && !next.empty() && WorldMapUtils::GetLastPlayedMissionSelection() != next &&
                WorldMapUtils::IsMissionSubsequent(won, next) && WorldMapUtils::GetNextMissions(won).size() == 1;
  if (!isNews) {
    if (!next.empty()) WorldMapUtils::SaveLastSelectedMission(next);
    ShowFlag(WorldMapUtils::GetLastSelectedMissionId());
  }
  bool isNew = IsToIntroduce(current);
  {
    Busy busy("MapEntrance");
    float from = static_cast<float>(-cameFrom) * EntranceWay;
    for (float t = 0; t < 1 && shown;) {
      t = std::min(1.0F, t + Engine::Time.Step / EntranceSeconds);
      float eased = t * t / (2 * (t * t - t) + 1);
      shown->SetLocalX(from * (1 - eased));
      co_await Engine::NextFrame();
    }
  }
  if (isNew && shown) co_await PopInPins();
  if (isNews && shown) co_await UnlockNewMission(WorldMapUtils::GetLastSelectedMissionId(), next);
  if (!shown) co_return;
  Event{Types::MapRegionReady, std::to_string(current.LeagueIndex), std::to_string(current.TierIndex)}.Send();
  if (!isNews) co_return;
  WorldMapUtils::ClearLastFinishedMissionId();
  Event{Types::MissionUnlockFinished}.Send();
  if (automaticWindowOpen && next != Db::Globals::FirstMissionId) StartMission(next);
}

Engine::Routine WorldMap::PopInPins() {
  Busy busy("PlayRegionIntroduction");
  std::vector<Ref<BaseMission>> pins = region->GetMissions();
  for (const Ref<BaseMission>& pin : pins) pin->Owner()->SetActive(false);
  co_await Engine::Seconds(1);
  for (const Ref<BaseMission>& pin : pins) {
    if (!pin) co_return;
    pin->Owner()->SetActive(true);
    pin->PopIn();
    co_await Engine::Seconds(0.1F);
  }
}

// The flag says goodbye where the player has just won, and goes on to the next fight.
Engine::Routine WorldMap::UnlockNewMission(std::string from, std::string to) {
  Busy busy("UnlockNewMissionAnim");
  WorldMapUtils::SaveLastPlayedMissionSelection(to);
  ShowFlag(from);
  co_await Engine::Seconds(0.3F);
  if (Ref<BaseMission> old = region->GetMission(from)) old->CloseFlag(false);
  co_await Engine::Seconds(0.5F);
  if (Ref<BaseMission> now = region->GetMission(to)) now->OpenFlag(false), now->PopIn();
  Ui().Context.SoundManager->PlaySfx("FlagPlant");
  WorldMapUtils::SaveLastSelectedMission(to);
  co_await Engine::Seconds(0.5F);
}

void WorldMap::ShowFlag(const std::string& missionId) {
  for (const Ref<BaseMission>& pin : region->GetMissions()) pin->Id() == missionId ? pin->OpenFlag(true) : pin->CloseFlag(true);
}

bool WorldMap::CanShow(bool next) const {
  LeagueTierPair neighbour = WorldMapUtils::GetNeigbourRegion(current.LeagueIndex, current.TierIndex, next);
  return neighbour != current && WorldMapUtils::IsLeagueUnlocked(neighbour.LeagueIndex);
}

void WorldMap::ShowNeighbour(bool next) {
  cameFrom = next ? -1 : 1;
  LeagueTierPair to = WorldMapUtils::GetNeigbourRegion(current.LeagueIndex, current.TierIndex, next);
  Set(to.LeagueIndex, to.TierIndex);
}

bool WorldMap::CanProcessTouchOnTheMap() const {
  return active && !Lib::Vis::Utils::IsPointerOverUIObject() && !Ui().WindowManager.GetActualWindow();
}

void WorldMap::OnMissionClick(const std::string& missionId) {
  if (Get<MapRegionSwiper>()->IsSwiping) return;
  Event{Types::Click, missionId}.Send();
  if (CanProcessTouchOnTheMap()) Engine::Run(this, SelectNewMission(missionId));
}

Engine::Routine WorldMap::SelectNewMission(std::string missionId) {
  {
    Busy busy("SelectNewMissionAnim");
    WorldMapUtils::SaveLastSelectedMission(missionId);
    Ref<BaseMission> chosen = region->GetMission(missionId);
    if (chosen && !chosen->FlagShown) {
      for (const Ref<BaseMission>& pin : region->GetMissions()) {
        if (pin->FlagShown) pin->CloseFlag(false);
      }
      co_await Engine::Seconds(0.3F);
      if (chosen) chosen->OpenFlag(false);
      co_await Engine::Seconds(0.3F);
    }
  }
  StartMission(missionId);
}

void WorldMap::StartMission(const std::string& missionId) {
  if (Player().Data.Missions[missionId].MissionType != Db::MissionTypes::MapPvp) return Ui::VersusWindowLauncher::LaunchForPveBattle(missionId);
  constexpr auto owner = "StartPvpMission";
  Ui().ShowNetActionLoading(false, owner);
  Player().Actions->GetPvpCandidate(Player().Data.Globals.MapArena, false, missionId, true, false, [missionId](const Net::Api::GetPvpCandidateResponse& reply) {
    Ui().HideNetActionLoading(owner);
    if (reply.Candidate) Ui::VersusWindowLauncher::LaunchForMapPvpBattle(missionId, reply);
  });
}

void WorldMap::OnUiEvent(const Event& event) {
  bool isCovered = static_cast<bool>(Ui().WindowManager.ExistsFullScreenWindow());
  if (event.Type == Types::WindowOpenFinished && isCovered) SetMapActive(false);
  else if ((event.Type == Types::WindowClose && !isCovered) || event.Type == Types::VersusWindowRefresh) SetMapActive(region && IsSectionOpen());
}

// Only two of the lobby's sections have the map behind them.
bool WorldMap::IsSectionOpen() const {
  Ref<Lib::Ui::MainFrameController> frame = Ui().GetController<Lib::Ui::MainFrameController>();
  return frame && frame->GetMiddleContent() && frame->GetMiddleContent()->Owner()->Name.starts_with("PveContent");
}

void WorldMap::Frame() {
  if (active && !IsSectionOpen()) SetMapActive(false);
}

}  // namespace App::Map
