#pragma once

#include <string>
#include <vector>

#include "map/mission_pin.h"

namespace App::Map {

// A position for a mission pin, either on the path or, for a camp, beside it. Defined by the region's template.
class MapSlot final : public Engine::Component {
public:
  bool Pvp = true;        // Despite its name, true for all positions on the path.
  int Steps = 0;          // The number of footprints from the previous pin to this one.
  bool FlagLeft = false;  // The flag hangs to the left, so that it doesn't hide anything important.
  FIELDS(Pvp, Steps, FlagLeft)
};

// Scenery that moves faster or slower than the path while the player swipes (parallax).
class RegionLayer final : public Engine::Component {
public:
  float ScrollFactor = 1;
  FIELDS(ScrollFactor)
  void LateFrame() override;
};

// A variant of a region's look: colours, and objects to show or hide. Selected in the game database by the name of its
// object.
class Variant final : public Engine::Component {
public:
  struct ColorFilter {
    std::vector<Ref<Engine::SpriteRenderer>> Renderers;
    Color Value;
    FIELDS(Renderers, Value)
  };
  std::vector<Ref<Engine::Object>> ObjectsToTurnOn, ObjectsToTurnOff;
  std::vector<ColorFilter> ColorFilters;
  FIELDS(ObjectsToTurnOn, ObjectsToTurnOff, ColorFilters)
  void Apply() const;
};

// One region of the map: a landscape with a path and its missions. Its template is "Prefabs/Map/Leagues/<MapId>".
class MapRegionController final : public Engine::Component {
public:
  RequiredRef<Engine::BoxCollider> Border;  // The visible part of the region: its size and centre.
  RequiredRef<Engine::Object> PvpSlotsRoot;
  RequiredRef<Engine::Object> PveSlotsRoot;
  RequiredRef<Engine::Object> Steps;            // The footprints along the path, in order.
  RequiredRef<const Engine::Sprite> StepAhead;  // The sprite for footprints that the player hasn't reached yet.
  // Defines the position and size of the portal. Null if the region is never the last one in a league.
  Ref<Engine::Object> FinishButtonIsland;
  Ref<Engine::Object> Variants;  // Null if the region has only one look.

  // Scenery that isn't always visible: an island for each camp, objects for the first and the last region of a league,
  // and the paths from the previous region and to the next one.
  std::vector<Ref<Engine::Object>> CampIslands, StartLeagueGos, FinishLeagueGos;
  Ref<Engine::Object> PathStart, PathContinue;
  FIELDS(Border, PvpSlotsRoot, PveSlotsRoot, Steps, StepAhead, FinishButtonIsland, Variants, CampIslands,
         StartLeagueGos, FinishLeagueGos, PathStart, PathContinue)

  float Width() const { return Border->Size.x; }

  // Creates a pin for each mission. If there are more missions than slots, the last missions aren't shown.
  void Init(const Usr::User& user, int league, int tier);
  void SetVariant(std::string_view name);  // Uses the first variant if there is none with this name.

  // Missions on the path come first, then the camps.
  const std::vector<Ref<BaseMission>>& GetMissions() const { return pins; }
  Ref<BaseMission> GetMission(std::string_view id) const;  // Null if the mission isn't in this region.

  // Shows how far the player has walked along the path to a mission. `progress` ranges from 0 to 1.
  void ShowPathProgress(std::string_view missionId, float progress);
  Engine::Coroutine DrawPathTo(std::string missionId, float duration);

private:
  void ShowScenery(int tier, int tierCount, size_t campCount);
  void CreatePins(const Ref<Engine::Object>& slots, const std::vector<const Db::Mission*>& missions,
                  const Usr::MapProgress& progress);
  void CreatePaths();

  struct MissionPath {
    std::string MissionId;
    std::vector<Ref<Engine::SpriteRenderer>> Steps;
  };
  std::vector<MissionPath> paths;
  std::vector<Ref<BaseMission>> pins;
  Ref<const Engine::Sprite> stepWalked;  // The sprite for footprints that the player has reached.
};

}  // namespace App::Map
