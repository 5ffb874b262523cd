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

// The campaign behind the lobby's section "Battle": one region at a time, with its missions as pins and the portal to
// the next league at its end. After a victory it goes on by itself: the flag moves, and the next fight offers itself.
class WorldMap final : public Engine::Component, public Ui::IWorldMap {
public:
  RequiredRef<Engine::Camera> Camera;
  RequiredRef<MapSky> Sky;
  RequiredRef<PageCounterMapView> PageCounterView;
  RequiredRef<Engine::Object> FinishButtonContainer;  // Where the portal waits when there is no region, or none for it.
  RequiredRef<Engine::Object> FinishButton;           // Its template.
  std::string FallbackRegionName;                     // Stands in for one that can't be loaded.
  struct MapEntrance {                                // How a region comes in from the side.
    float Duration = 0.2F;                            // In seconds.
    float Distance = 5;
    FIELDS(Duration, Distance)
  };
  MapEntrance Entrance;
  FIELDS(Camera, Sky, PageCounterView, FinishButtonContainer, FinishButton, FallbackRegionName, Entrance)

  void Show(bool show) override;
  void Show(const LeagueTierPair& region);
  // "versuswindow": the next fight doesn't open by itself.
  void CancelAutomaticActions(const std::string& name) override;
  void Set(const LeagueTierPair& region);

  bool Initialized() const { return bool(portal); }  // It has been shown.
  bool Active() const { return active; }
  Ref<MapRegionController> Region() const { return region; }
  const LeagueTierPair& Current() const { return current; }
  bool CanShow(bool next) const;  // The region after this one, or the one before.
  void ShowNeighbour(bool next);
  void AnimateToNextRegion(bool instant);
  void AnimateToPreviousRegion(bool instant);
  bool CanProcessTouchOnTheMap() const;

  ::Event<> RegionChanged;  // Another one stands there.

  // The flag goes to a pin that was tapped.
  void SelectNewMission(const std::string& missionId, std::function<void()> finished);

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
  bool IsSectionOpen() const;
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void Animate(bool next, bool instant);
  Ref<MapRegionController> CreateRegion(const std::string& name);
  void InsertFinishButton();
  void UpdateFinishButton();
  void OnQuestsUpdated();
  void ShowFlag(const std::string& missionId);
  Engine::Coroutine UnlockFinishButton(LeagueTierPair at);
  Engine::Coroutine EnterRegion();
  Engine::Coroutine Enter(Ref<Engine::Object> shown);
  Engine::Coroutine UnlockNewMission(std::string from, std::string to);
  Engine::Coroutine MoveFlag(std::string to, std::function<void()> finished);

  Ref<MapRegionController> region;
  Ref<MapFinishButton> portal;
  LeagueTierPair current = {0, 0};
  int entryDirection = 0;  // -1: the next region comes from the right.
  bool isEntering = false;
  bool active = false;
  std::set<int> fingersOnUi;  // They came down on what lay over it.
  bool automaticWindowOpen = true;
};

}  // namespace App::Map
