#pragma once

#include <string>
#include <vector>

#include "map/mission_pin.h"

namespace App::Map {

// A place for a pin, on the path or, as a camp, beside it. The region's template says where they are.
class MapSlot final : public Engine::Component {
public:
  bool Pvp = true;  // On the path.
  FIELDS(Pvp)
};

// Scenery that follows the finger less or more than the way does.
class RegionLayer final : public Engine::Component {
public:
  float Follows = 1;
  FIELDS(Follows)
  void Late() override;
};

// One region of the map: a landscape 20 units wide with a path and its missions. Its template is "Prefabs/Map/Leagues/<MapId>".
class MapRegionController final : public Engine::Component {
public:
  Ref<Engine::Object> PvpSlotsRoot;
  Ref<Engine::Object> PveSlotsRoot;
  FIELDS(Required(PvpSlotsRoot), Required(PveSlotsRoot))

  static constexpr float Width = 20;

  // Puts a pin into each slot. More missions than slots show only the first.
  void Init(const Usr::User& user, int league, int tier);
  const std::vector<Ref<BaseMission>>& GetMissions() const { return missions; }  // Those of the path first.
  Ref<BaseMission> GetMission(std::string_view id) const;                        // None when it isn't here.

private:
  void Fill(const Ref<Engine::Object>& slots, const std::vector<const Db::Mission*>& ids, const Usr::MapProgress& progress);

  std::vector<Ref<BaseMission>> missions;
};

}  // namespace App::Map
