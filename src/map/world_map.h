#pragma once

#include <optional>
#include <string>

#include "engine/draw/camera.h"
#include "inbox/inbox_controller.h"
#include "kit/main_frame_handler.h"
#include "map/region.h"
#include "progress/world_map_utils.h"
#include "ui/event.h"

namespace App::Map {

class MapRegionSwiper;

// The campaign behind the lobby's section "Battle": one region at a time, with its missions as pins. From here a player goes
// into the next fight with one tap.
class WorldMap final : public Engine::Component, public Ui::IWorldMap, public MessagePlace {
public:
  Ref<Engine::Camera> Camera;
  FIELDS(Required(Camera))

  void Show(bool show) override;
  void CancelAutomaticActions(const std::string& name) override;  // "versuswindow": the next fight doesn't open by itself.
  void Set(int league, int tier);

  bool Active() const { return active; }
  Ref<MapRegionController> Region() const { return region; }  // None while one is being made.
  bool CanShow(bool next) const;                               // The region after this one, or the one before.
  void ShowNeighbour(bool next);
  bool CanProcessTouchOnTheMap() const;

  void OnMissionClick(const std::string& missionId);
  void StartMission(const std::string& missionId);

  void Created() override;
  void Frame() override;
  void Destroyed() override;

private:
  void SetMapActive(bool isActive);
  bool IsSectionOpen() const;
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void ShowFlag(const std::string& missionId);
  Engine::Routine Arrive();
  Engine::Routine UnlockNewMission(std::string from, std::string to);
  Engine::Routine SelectNewMission(std::string missionId);
  Engine::Routine PopInPins();

  Ref<MapRegionController> region;
  LeagueTierPair current = {0, 0};
  int cameFrom = 0;  // -1: the next region comes from the right.
  bool active = false;
  bool automaticWindowOpen = true;
};

}  // namespace App::Map
