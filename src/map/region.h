#pragma once

#include <string>
#include <vector>

#include "map/mission_pin.h"

namespace App::Map {

// A place for a pin, on the path or, as a camp, beside it. The region's template says where they are.
class MapSlot final : public Engine::Component {
public:
  bool Pvp = true;        // On the path.
  int Steps = 0;          // How many footprints lead to it from the one before.
  bool FlagLeft = false;  // To which side the flag hangs, so that it hides nothing.
  FIELDS(Pvp, Steps, FlagLeft)
};

// Scenery that follows the finger less or more than the way does.
class RegionLayer final : public Engine::Component {
public:
  float ScrollFactor = 1;
  FIELDS(ScrollFactor)
  void LateFrame() override;
};

// A look that the game database can choose for a region: its light, and what is there only then. It goes by its
// object's name.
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
  RequiredRef<Engine::BoxCollider> Border;  // What the player sees of it: how large that is, and where its middle lies.
  RequiredRef<Engine::Object> PvpSlotsRoot;
  RequiredRef<Engine::Object> PveSlotsRoot;
  RequiredRef<Engine::Object> Steps;            // Of the path, in their order.
  RequiredRef<const Engine::Sprite> StepAhead;  // What those look like that nobody has gone yet.
  Ref<Engine::Object> FinishButtonIsland;       // Where the portal stands; none where the league always goes on.
  Ref<Engine::Object> Variants;                 // None for a region that always looks alike.

  // Scenery that is there only at times: below each camp, in a league's first region and in its last one, and the way
  // in from the region before and out to the next.
  std::vector<Ref<Engine::Object>> CampIslands, StartLeagueGos, FinishLeagueGos;
  Ref<Engine::Object> PathStart, PathContinue;
  FIELDS(Border, PvpSlotsRoot, PveSlotsRoot, Steps, StepAhead, FinishButtonIsland, Variants, CampIslands,
         StartLeagueGos, FinishLeagueGos, PathStart, PathContinue)

  float Width() const { return Border->Size.x; }

  // Puts a pin into each slot. More missions than slots show only the first.
  void Init(const Usr::User& user, int league, int tier);
  void SetVariant(std::string_view name);  // The first one stands in for one that there isn't.

  const std::vector<Ref<BaseMission>>& GetMissions() const { return missions; }  // Those of the path first.
  Ref<BaseMission> GetMission(std::string_view id) const;                        // None when it isn't here.

  // The way that leads to a mission: how much of it, from 0 to 1, has been gone.
  void ShowPathTo(std::string_view missionId, float share);
  Engine::Coroutine DrawPathTo(std::string missionId, float seconds);

private:
  void ShowScenery(int tier, int tiers, size_t camps);
  void Fill(const Ref<Engine::Object>& slots, const std::vector<const Db::Mission*>& ids,
            const Usr::MapProgress& progress);

  struct MissionTrail {
    std::string To;
    std::vector<Ref<Engine::SpriteRenderer>> Steps;
  };
  std::vector<MissionTrail> ways;
  std::vector<Ref<BaseMission>> missions;
  Ref<const Engine::Sprite> walkedStep;
};

}  // namespace App::Map
