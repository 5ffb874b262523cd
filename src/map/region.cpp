#include "map/region.h"

#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "progress/world_map_utils.h"

namespace App::Map {

using Db::MissionTypes;

void RegionLayer::Late() {
  Engine::Object& layer = *Owner();
  layer.SetLocalX((Follows - 1) * layer.Parent()->Position().x);
}

void MapRegionController::Init(const Usr::User& user, int league, int tier) {
  Usr::MapProgress progress = user.GetMapProgress(league, tier);
  Fill(PvpSlotsRoot, WorldMapUtils::GetMissionDefinitionFor(league, tier, {MissionTypes::MapMain, MissionTypes::MapPvp}), progress);
  Fill(PveSlotsRoot, WorldMapUtils::GetMissionDefinitionFor(league, tier, {MissionTypes::MapCamp}), progress);
}

void MapRegionController::Fill(const Ref<Engine::Object>& slots, const std::vector<const Db::Mission*>& ids, const Usr::MapProgress& progress) {
  static constexpr auto pinPath = "Prefabs/Map/MissionPin";
  size_t place = 0;
  for (const Ref<Engine::Object>& slot : slots->Children()) {
    if (place >= ids.size()) break;
    const Db::Mission& mission = *ids[place++];
    Ref<BaseMission> pin = Engine::Instantiate(Engine::World::Current().Templates.Load(pinPath), slot)->Get<BaseMission>();
    pin->Owner()->Name = mission.Id;
    bool isOnPath = slot->Get<MapSlot>()->Pvp;
    pin->Init(mission.Id, isOnPath ? BaseMission::MissionType::Main : BaseMission::MissionType::Side);
    missions.push_back(pin);
    const MissionParam* known = progress.Missions.Find(mission.Id);
    if (!known) continue;
    pin->SetState(known->State, mission.MissionType, mission.MapIcon == "Goldenchest");
    if (isOnPath) pin->SetOrder(WorldMapUtils::GetMainMissionAbsoluteOrder(mission.Id) + 1);
  }
}

Ref<BaseMission> MapRegionController::GetMission(std::string_view id) const {
  for (const Ref<BaseMission>& pin : missions) {
    if (pin && pin->Id() == id) return pin;
  }
  return nullptr;
}

}  // namespace App::Map
