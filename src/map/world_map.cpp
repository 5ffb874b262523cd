#include "map/world_map.h"

#include <algorithm>
#include <cmath>

#include "common/experimentation.h"
#include "common/persistent_data.h"
#include "data/data.h"
#include "data/globals.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/event_system.h"
#include "engine/core/frame_time.h"
#include "engine/core/input.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "map/map_handler.h"
#include "map/region_introduction.h"
#include "map/region_swiper.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Map {

using Engine::Touch, Engine::TouchPhase;
using Lib::Ui::UiManager;
using Lib::Ui::Evt::Event, Lib::Ui::Evt::Types;

static UiManager& GetUiManager() { return *UiManager::Current(); }
static void PlaySfx(std::string_view name) { Game().SoundManager->PlaySfx(name); }

void WorldMap::Created() {
  Event::Register<&WorldMap::OnUiEvent>(this);
  Engine::World::Current().PointerEvents.Add<&WorldMap::TrackTouches>(this);
}

void WorldMap::Destroyed() {
  Event::Unregister<&WorldMap::OnUiEvent>(this);
  if (UiManager::Current() && Game().User)
    Player().Events.OnQuestProgressUpdated.Remove<&WorldMap::OnQuestsUpdated>(this);
}

// ---------- Showing and hiding

void WorldMap::Initialize() {
  portal = Engine::Instantiate(FinishButton, FinishButtonContainer)->Get<MapFinishButton>();
  portal->Owner()->Name = FinishButton->Name + "(Clone)";  // Scripts find the portal by this name.
  Ref<MapHandler> handler = Get<MapHandler>();
  portal->OnClick.Add<&MapHandler::OnFinishButton>(handler.Get());
  handler->OnFinishLeagueSucceeded.Add(this, [this] {
    RegionIntroduction::ClearIntroductedRegions();
    portal->Collider->SetEnabled(false);  // A second tap mustn't finish the league again.
  });
  Player().Events.OnQuestProgressUpdated.Add<&WorldMap::OnQuestsUpdated>(this);
}

void WorldMap::Show(bool isVisible) {
  if (isVisible && !Initialized()) return Show(WorldMapUtils::ResolveCurrentRegion());
  SetMapActive(isVisible);
}

void WorldMap::Show(const LeagueTierPair& regionId) {
  if (!Initialized()) Initialize();
  Sky->SetPosition(MapSky::Left, 0.5F);  // Covers the map with clouds.
  SetMapActive(true);
  Set(regionId);
}

void WorldMap::SetMapActive(bool isActive) {
  active = isActive;
  Camera->SetEnabled(isActive);
  // While the map is inactive, something else covers it completely, so the main camera has nothing to draw.
  if (Ref<Engine::Object> mainCamera = Engine::World::Current().FindTagged("MainCamera"))
    mainCamera->Get<Engine::Camera>()->SetMask(isActive ? Camera->Mask() : 0);
}

void WorldMap::CancelAutomaticActions(const std::string& name) {
  if (name == "versuswindow") automaticWindowOpen = false;
}

static bool IsOverUi(const Touch& touch) {
  Ref<Engine::EventSystem> eventSystem = Engine::EventSystem::Current();
  return eventSystem && eventSystem->IsPointerOver(touch.Finger);
}

// Returns false if something covers the map, or if a touch on the UI begins or ends in this frame. Fingers resting on
// the UI are ignored.
bool WorldMap::CanProcessTouchOnTheMap() const {
  Ref<Lib::Ui::WindowController> window = GetUiManager().WindowManager.GetActualWindow();
  bool isCovered = window && !window->Get<Engine::IgnoreTouches>();  // The tutorial's texts let touches through.
  bool isWaiting = GetUiManager().SceneCanvas->NetActionLoading->IsActive();  // Waiting for the server or an animation.
  auto isTouchOnUi = [this](const Touch& touch) {
    bool hasJustChanged = touch.Phase == TouchPhase::Began || touch.IsOver();
    return hasJustChanged && (fingersOnUi.contains(touch.Finger) || IsOverUi(touch));
  };
  return active && !isCovered && !isWaiting && std::ranges::none_of(Engine::Input.Touches(), isTouchOnUi);
}

// Remembers which touches began on the UI. Some texts disappear as soon as they are touched, and the same touch mustn't
// tap the pin behind them.
void WorldMap::TrackTouches() {
  for (const Touch& touch : Engine::Input.Touches()) {
    if (touch.Phase != TouchPhase::Began) continue;
    if (IsOverUi(touch)) fingersOnUi.insert(touch.Finger);
    else fingersOnUi.erase(touch.Finger);
  }
}

void WorldMap::OnUiEvent(const Event& event) {
  if (event.Type == Types::LanguageChanged && region) UpdatePageCounter();
  bool isCovered = bool(GetUiManager().WindowManager.ExistsFullScreenWindow());
  if (event.Type == Types::WindowOpenFinished && isCovered) return SetMapActive(false);
  bool wasUncovered = event.Type == Types::WindowClose && !isCovered;
  // For a new opponent, the versus window repeats its opening animation, which briefly reveals the map.
  if (wasUncovered || event.Type == Types::VersusWindowRefresh) SetMapActive(region && IsMapSectionOpen());
}

// Returns true if the map is behind the open lobby section.
bool WorldMap::IsMapSectionOpen() const {
  Ref<Lib::Ui::MainFrameController> frame = GetUiManager().GetController<Lib::Ui::MainFrameController>();
  return frame && frame->GetMiddleContent() && frame->GetMiddleContent()->Owner()->Name.starts_with("PveContent");
}

void WorldMap::Frame() {
  if (active && !IsMapSectionOpen()) SetMapActive(false);
}

// Fits the region to the width of the view. On screens wider than 16:9, the camera shows a little more and is moved
// down, so that the lobby's button bar doesn't cover any pins.
void WorldMap::FitCamera() {
  float wideFactor = Engine::Screen.WideFactor();
  Vector2 center = region->Border->Offset;
  Camera->Size = (region->Width() + 2 * wideFactor) / (2 * Camera->Aspect());
  Camera->Owner()->SetLocalX(center.x);
  Camera->Owner()->SetLocalY(center.y - 0.4F * wideFactor);
}

// Moves the clouds while the player drags the region.
void WorldMap::LateFrame() {
  if (!region) return;
  FitCamera();
  if (isEntering) return;
  // When the region has left the view, the clouds are at about 0.5, where they cover the whole map.
  float relativeOffset = region->Owner()->LocalPosition().x / region->Width();
  Sky->SetPosition(relativeOffset >= 0 ? MapSky::Right : MapSky::Left, std::abs(relativeOffset) * 0.5F);
}

// ---------- Regions

void WorldMap::Set(const LeagueTierPair& regionId) {
  if (region && current == regionId) {
    Sky->SetPosition(MapSky::Left, 0);  // Removes the clouds that Show placed over the map.
    return UpdateFinishButton();
  }
  if (region) {
    portal->Owner()->SetParent(FinishButtonContainer);  // Otherwise it would be destroyed with the region.
    region->Owner()->Destroy();
  }
  current = regionId;
  const Db::ProgressTile& tile =
      Player().Data.MapProgress.at(size_t(regionId.LeagueIndex - 1)).at(size_t(regionId.TierIndex - 1));
  region = CreateRegion(tile.MapId);
  region->SetVariant(tile.MapVariant);
  region->Init(Player(), regionId.LeagueIndex, regionId.TierIndex);
  Ref<MapHandler> handler = Get<MapHandler>();
  for (const Ref<BaseMission>& pin : region->GetMissions()) {
    pin->OnClick.Add<&MapHandler::OnMissionClick>(handler.Get());
    pin->Flag->OnClick.Add<&MapHandler::OnPortraitClick>(handler.Get());
  }

  FitCamera();
  UpdatePageCounter();
  AttachPortal();
  UpdateFinishButton();
  RegionChanged();
  Engine::Run(this, EnterRegion());
}

void WorldMap::UpdatePageCounter() {
  PageCounterView->Set(WorldMapUtils::GetLeagueName(current.LeagueIndex), current.TierIndex,
                       WorldMapUtils::GetTierInLeagueCount(current.LeagueIndex));
}

Ref<MapRegionController> WorldMap::CreateRegion(const std::string& name) {
  constexpr auto LastCachedMap = "LastCachedMap";
  const std::string folder = "Prefabs/Map/Leagues/";
  PersistentData& data = *Game().PersistentData;
  Ref<Lib::Res::ResourceManager> resources = Lib::Res::ResourceManager::Current();
  std::string path = folder + name;
  std::optional<std::string> lastPath = data.PopData<std::string>(LastCachedMap);
  // Unload the previous region's asset bundle. If the region isn't in a bundle, it stays in memory.
  if (lastPath && *lastPath != path) resources->ReleasePrefab(*lastPath);
  Ref<Engine::Object> regionTemplate = resources->PrefabCache.Cache(path);
  if (!regionTemplate) {
    Engine::Log(Engine::Severity::Error,
                "the map has no region \"" + name + "\", using \"" + FallbackRegionName + "\" instead");
    path = folder + FallbackRegionName;
    regionTemplate = resources->PrefabCache.Cache(path);
  }
  data.PushData(LastCachedMap, path);
  return Engine::Instantiate(regionTemplate, Owner())->Get<MapRegionController>();
}

bool WorldMap::CanShow(bool isNext) const {
  LeagueTierPair neighbour = WorldMapUtils::GetNeigbourRegion(current.LeagueIndex, current.TierIndex, isNext);
  return neighbour != current && WorldMapUtils::IsLeagueUnlocked(neighbour.LeagueIndex);
}

void WorldMap::ShowNeighbour(bool isNext) {
  entryDirection = isNext ? -1 : 1;
  Set(WorldMapUtils::GetNeigbourRegion(current.LeagueIndex, current.TierIndex, isNext));
}

void WorldMap::AnimateToNextRegion(bool instant) { AnimateToNeighbour(true, instant); }
void WorldMap::AnimateToPreviousRegion(bool instant) { AnimateToNeighbour(false, instant); }
void WorldMap::AnimateToNeighbour(bool isNext, bool instant) {
  if (CanShow(isNext)) Get<MapRegionSwiper>()->Swipe(isNext ? -1 : 1, instant);
  else UpdateFinishButton();
}

// Returns true if the player has just won a mission that unlocks only `nextMission`, and the map hasn't shown that yet.
static bool IsNewlyUnlocked(const std::string& wonMission, const std::string& nextMission) {
  if (wonMission.empty() || nextMission.empty()) return false;
  return WorldMapUtils::GetLastPlayedMissionSelection() != nextMission &&
         WorldMapUtils::IsMissionSubsequent(wonMission, nextMission) &&
         WorldMapUtils::GetNextMissions(wonMission).size() == 1;
}

// Shows the region as it was before the victory, so that unlocking the next mission can be animated.
void WorldMap::HideNewMission(const std::string& wonMission, const std::string& nextMission) {
  WorldMapUtils::SaveLastPlayedMissionSelection(nextMission);
  region->ShowPathProgress(nextMission, 0);
  if (Ref<BaseMission> pin = region->GetMission(nextMission)) pin->SetState(MissionState::Locked);
  ShowFlag(wonMission);
}

// Reveals the region behind the clouds. If the player has just won a mission, the next one is unlocked and offered.
Engine::Coroutine WorldMap::EnterRegion() {
  Ref<MapRegionController> enteredRegion = region;
  LeagueTierPair regionId = current;
  std::string wonMission = WorldMapUtils::GetLastFinishedMissionId();
  std::string nextMission = WorldMapUtils::GetLastUnlockedMainPathMissionId();
  bool hasNewMission = IsNewlyUnlocked(wonMission, nextMission);
  if (hasNewMission) HideNewMission(wonMission, nextMission);
  else if (Player().HasFeature(Experimentation::RepeatableMissions))
    ShowFlag(WorldMapUtils::GetLastSelectedMissionId());  // Can also be a mission that the player has already won.
  else ShowFlag(nextMission);

  isEntering = true;
  Engine::CoroutineHandle introduction = Engine::Run(this, RegionIntroduction::Play(enteredRegion, regionId, portal));
  co_await SlideRegionIn(enteredRegion->Owner());
  isEntering = false;
  co_await introduction;
  if (!enteredRegion) co_return;
  Event{Types::MapRegionReady, std::to_string(regionId.LeagueIndex), std::to_string(regionId.TierIndex)}.Send();
  if (!hasNewMission) co_return;

  co_await UnlockNewMission(wonMission, nextMission);
  WorldMapUtils::ClearLastFinishedMissionId();
  // The tutorial offers the first mission itself.
  bool shouldOfferMission = automaticWindowOpen && nextMission != Db::Globals::FirstMissionId;
  Event{Types::MissionUnlockFinished}.Send();
  if (shouldOfferMission) Get<MapHandler>()->StartMission(nextMission);
}

Engine::Coroutine WorldMap::SlideRegionIn(Ref<Engine::Object> regionObject) {
  Ui::InputLock inputLock("MapEntrance");
  Engine::CoroutineHandle cloudAnimation = Engine::Run(this, Sky->ClearSky(0.05F));
  float startX = float(-entryDirection) * Entrance.Distance;
  float progress = 0;
  while (progress < 1 && regionObject) {
    progress = Entrance.Duration > 0 ? std::min(1.0F, progress + Engine::Time.Step / Entrance.Duration) : 1;
    // Ease in and out.
    float easedProgress = progress * progress / (2 * (progress * progress - progress) + 1);
    regionObject->SetLocalX(startX * (1 - easedProgress));
    co_await Engine::NextFrame();
  }
  co_await cloudAnimation;
}

// ---------- Flag

void WorldMap::ShowFlag(const std::string& missionId) {
  for (const Ref<BaseMission>& pin : region->GetMissions()) {
    if (pin->Id() == missionId) pin->OpenFlag(/*instant*/ true);
    else pin->CloseFlag(/*instant*/ true);
  }
}

// Removes the flag from the mission that the player has just won, draws the path to the next one, and places the flag
// there. If the old mission is in another region, the flag is placed without waiting for the path to be drawn.
Engine::Coroutine WorldMap::UnlockNewMission(std::string wonMission, std::string nextMission) {
  Ui::InputLock inputLock("UnlockNewMissionAnim");
  constexpr bool instant = false;
  Ref<MapRegionController> currentRegion = region;
  Ref<BaseMission> wonPin = currentRegion->GetMission(wonMission);
  bool isInSameRegion = bool(wonPin);
  if (isInSameRegion) co_await Engine::Seconds(0.3F);
  if (wonPin) wonPin->CloseFlag(instant);
  Engine::CoroutineHandle pathAnimation;
  if (currentRegion) pathAnimation = Engine::Run(currentRegion, currentRegion->DrawPathTo(nextMission, 0.5F));
  if (isInSameRegion) co_await pathAnimation;
  if (Ref<BaseMission> nextPin = currentRegion ? currentRegion->GetMission(nextMission) : nullptr) {
    nextPin->SetState(MissionState::Unlocked);
    nextPin->PlayUnlockAnim();
    nextPin->OpenFlag(instant);
  }
  WorldMapUtils::SaveLastSelectedMission(nextMission);
  co_await Engine::Seconds(0.5F);
}

void WorldMap::SelectNewMission(const std::string& missionId, std::function<void()> onFinished) {
  Engine::Run(this, MoveFlag(missionId, std::move(onFinished)));
}

Engine::Coroutine WorldMap::MoveFlag(std::string missionId, std::function<void()> onFinished) {
  {
    constexpr bool instant = false;
    Ui::InputLock inputLock("SelectNewMissionAnim");
    WorldMapUtils::SaveLastSelectedMission(missionId);
    Ref<BaseMission> newPin = region->GetMission(missionId);
    if (newPin && !newPin->IsFlagShown) {
      bool hasClosedFlag = false;
      for (const Ref<BaseMission>& pin : region->GetMissions()) {
        if (!pin->IsFlagShown) continue;
        pin->CloseFlag(instant);
        hasClosedFlag = true;
      }
      if (hasClosedFlag) co_await Engine::Seconds(0.3F);
      if (newPin) newPin->OpenFlag(instant);
      PlaySfx("FlagPlant");
      co_await Engine::Seconds(0.3F);
    }
  }
  onFinished();  // The input lock was released at the end of the block above.
}

// ---------- Portal

// Attaches the portal to the region at the position that the region defines, so that both move together.
void WorldMap::AttachPortal() {
  Ref<Engine::Object> island = region->FinishButtonIsland ? region->FinishButtonIsland : FinishButtonContainer;
  Ref<Engine::Object> button = portal->Owner();
  button->SetParent(region->Owner());
  button->SetPosition(island->Position());
  button->SetLocalScale(island->LocalScale());
  portal->PlaceSign(island->Find("Sign")->LocalPosition());
}

void WorldMap::UpdateFinishButton() {
  bool isLastRegion = WorldMapUtils::IsLastTier(current.LeagueIndex, current.TierIndex);
  bool isVisible = isLastRegion && !WorldMapUtils::IsLeagueFinished(current.LeagueIndex);
  portal->SetVisible(isVisible);
  if (region && region->FinishButtonIsland) {
    // When the league is finished, the portal disappears, and only its ring remains.
    Ref<Engine::Object> emptyRing = region->FinishButtonIsland->Find("EmptyRing");
    if (emptyRing) emptyRing->SetActive(isLastRegion && !isVisible);
  }
  if (isVisible) {
    if (WorldMapUtils::CanFinishLeague(current.LeagueIndex)) Engine::Run(this, UnlockFinishButton(current));
    else if (!portal->Locked) portal->PlayLockAnim();
  }
  OnQuestsUpdated();  // Updates the portal's additional effects.
}

void WorldMap::OnQuestsUpdated() {
  int league = current.LeagueIndex;
  if (region)
    portal->SetEnpowered(WorldMapUtils::LeagueQuestsFinished(league) && WorldMapUtils::CanFinishLeague(league));
}

// Opens the portal. The animation is played only once per league.
Engine::Coroutine WorldMap::UnlockFinishButton(LeagueTierPair regionId) {
  {
    Ui::InputLock inputLock("FinishButtonUnlock.Play");
    if (WorldMapUtils::WasUnlockFinishButtonAnimationPlayed()) {
      portal->SetUnlockState();
    } else {
      WorldMapUtils::SavePlayedUnlockFinishButtonAnimation();
      co_await portal->PlayUnlockAnim();
    }
  }
  Event{Types::MapPortalUnlocked, std::to_string(regionId.LeagueIndex), std::to_string(regionId.TierIndex)}.Send();
}

}  // namespace App::Map
