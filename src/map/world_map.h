#pragma once

#include <functional>
#include <set>
#include <string>

#include "engine/draw/camera.h"
#include "map/map_finish_button.h"
#include "map/map_sky.h"
#include "map/region.h"
#include "progress/world_map_utils.h"
#include "ui/event.h"
#include "ui_common/main_frame_handler.h"

namespace App::Map {

// The campaign map, behind the lobby's "Battle" section. Shows one region at a time, with its missions as pins and, at
// the end of a league, the portal to the next one. After a victory, it moves the flag to the next mission and offers to
// start it.
class WorldMap final : public Engine::Component, public Ui::IWorldMap {
public:
  RequiredRef<Engine::Camera> Camera;
  RequiredRef<MapSky> Sky;
  RequiredRef<PageCounterMapView> PageCounterView;
  // The portal's parent while no region is shown. Also determines its position in regions that don't define one.
  RequiredRef<Engine::Object> FinishButtonContainer;
  RequiredRef<Engine::Object> FinishButton;  // The template for the portal.
  std::string FallbackRegionName;            // Used instead of a region that can't be loaded.
  struct MapEntrance {                       // How a region slides in from the side.
    float Duration = 0.2F;                   // In seconds.
    float Distance = 5;
    FIELDS(Duration, Distance)
  };
  MapEntrance Entrance;
  FIELDS(Camera, Sky, PageCounterView, FinishButtonContainer, FinishButton, FallbackRegionName, Entrance)

  void Show(bool isVisible) override;
  void Show(const LeagueTierPair& region);
  // Pass "versuswindow" to prevent the next mission from being offered automatically.
  void CancelAutomaticActions(const std::string& name) override;
  void Set(const LeagueTierPair& region);

  bool Initialized() const { return bool(portal); }  // True once the map has been shown.
  bool Active() const { return active; }
  Ref<MapRegionController> Region() const { return region; }
  const LeagueTierPair& Current() const { return current; }
  bool CanShow(bool isNext) const;  // Returns true if the next or previous region exists and its league is unlocked.
  void ShowNeighbour(bool isNext);
  void AnimateToNextRegion(bool instant);
  void AnimateToPreviousRegion(bool instant);
  bool CanProcessTouchOnTheMap() const;

  ::Event<> RegionChanged;  // Sent when another region is shown.

  // Moves the flag to the mission that the player has tapped, then calls `onFinished`.
  void SelectNewMission(const std::string& missionId, std::function<void()> onFinished);

  void Created() override;
  void Frame() override;
  void LateFrame() override;
  void Destroyed() override;

private:
  void Initialize();
  void SetMapActive(bool isActive);
  void TrackTouches();
  void FitCamera();
  void UpdatePageCounter();
  bool IsMapSectionOpen() const;
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void AnimateToNeighbour(bool isNext, bool instant);
  Ref<MapRegionController> CreateRegion(const std::string& name);
  void AttachPortal();
  void UpdateFinishButton();
  void OnQuestsUpdated();
  void ShowFlag(const std::string& missionId);
  Engine::Coroutine UnlockFinishButton(LeagueTierPair regionId);
  void HideNewMission(const std::string& wonMission, const std::string& nextMission);
  Engine::Coroutine EnterRegion();
  Engine::Coroutine SlideRegionIn(Ref<Engine::Object> regionObject);
  Engine::Coroutine UnlockNewMission(std::string wonMission, std::string nextMission);
  Engine::Coroutine MoveFlag(std::string missionId, std::function<void()> onFinished);

  Ref<MapRegionController> region;
  Ref<MapFinishButton> portal;
  LeagueTierPair current = {0, 0};
  int entryDirection = 0;  // -1 if the region slides in from the right, +1 from the left, 0 if it doesn't slide.
  bool isEntering = false;
  bool active = false;
  std::set<int> fingersOnUi;        // Fingers whose last touch began on the UI.
  bool automaticWindowOpen = true;  // True if the next mission may be offered automatically.
};

}  // namespace App::Map
