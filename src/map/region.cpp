#include "map/region.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "progress/world_map_utils.h"
#include "res/sound_manager.h"

namespace App::Map {

using Db::MissionTypes;

void RegionLayer::LateFrame() {
  Engine::Object& layer = *Owner();
  layer.SetLocalX((ScrollFactor - 1) * layer.Parent()->Position().x);
}

void Variant::Apply() const {
  for (const Ref<Engine::Object>& object : ObjectsToTurnOff) object->SetActive(false);
  for (const Ref<Engine::Object>& object : ObjectsToTurnOn) object->SetActive(true);
  for (const ColorFilter& filter : ColorFilters) {
    for (const Ref<Engine::SpriteRenderer>& renderer : filter.Renderers) renderer->Color = filter.Value;
  }
}

void MapRegionController::SetVariant(std::string_view name) {
  if (!Variants) return;
  std::vector<Ref<Engine::Object>> all = Variants->Children();
  auto chosen = std::ranges::find_if(all, [&](const auto& variant) { return variant->Name == name; });
  if (chosen == all.end()) chosen = all.begin();
  for (const Ref<Engine::Object>& variant : all) variant->SetActive(variant == *chosen);
  (*chosen)->Get<Variant>()->Apply();
}

void MapRegionController::Init(const Usr::User& user, int league, int tier) {
  Usr::MapProgress progress = user.GetMapProgress(league, tier);
  Fill(PvpSlotsRoot,
       WorldMapUtils::GetMissionDefinitionFor(league, tier, {MissionTypes::MapMain, MissionTypes::MapPvp}), progress);
  std::vector<const Db::Mission*> camps = WorldMapUtils::GetMissionDefinitionFor(league, tier, {MissionTypes::MapCamp});
  Fill(PveSlotsRoot, camps, progress);
  ShowScenery(tier, WorldMapUtils::GetTierInLeagueCount(league), camps.size());

  std::vector<Ref<Engine::Object>> steps = Steps->Children();
  size_t next = 0;
  for (const Ref<Engine::Object>& slot : PvpSlotsRoot->Children()) {
    MissionTrail way;
    if (Ref<BaseMission> pin = slot->FindInChildren<BaseMission>()) way.To = pin->Id();
    for (int i = 0; i < slot->Get<MapSlot>()->Steps && next < steps.size(); i++)
      way.Steps.push_back(steps[next++]->Get<Engine::SpriteRenderer>());
    if (!way.Steps.empty()) walkedStep = way.Steps.front()->Sprite;
    ways.push_back(std::move(way));
  }
  for (const MissionTrail& way : ways) {
    const MissionParam* to = progress.Missions.Find(way.To);
    if (!to || to->State == MissionState::Locked) ShowPathTo(way.To, 0);
  }
}

void MapRegionController::ShowScenery(int tier, int tiers, size_t camps) {
  bool isFirst = tier == 1, isLast = tier == tiers;
  for (size_t i = 0; i < CampIslands.size(); i++) CampIslands[i]->SetActive(i < camps);
  for (const Ref<Engine::Object>& object : StartLeagueGos) object->SetActive(isFirst);
  for (const Ref<Engine::Object>& object : FinishLeagueGos) object->SetActive(isLast);
  if (PathStart) PathStart->SetActive(!isFirst);
  if (PathContinue) PathContinue->SetActive(!isLast);
}

void MapRegionController::Fill(const Ref<Engine::Object>& slots, const std::vector<const Db::Mission*>& ids,
                               const Usr::MapProgress& progress) {
  static constexpr auto pinPath = "Prefabs/Map/MissionPin";
  size_t next = 0;
  for (const Ref<Engine::Object>& slot : slots->Children()) {
    if (next >= ids.size()) break;
    const Db::Mission& mission = *ids[next++];
    Ref<BaseMission> pin =
        Engine::Instantiate(Engine::World::Current().Templates.Load(pinPath), slot)->Get<BaseMission>();
    pin->Owner()->Name = mission.Id;
    const MapSlot& place = *slot->Get<MapSlot>();
    bool isOnPath = place.Pvp;
    if (place.FlagLeft) pin->Flag->HangLeft();
    pin->Init(mission, isOnPath ? BaseMission::MissionType::Main : BaseMission::MissionType::Side);
    if (isOnPath) pin->SetOrder(WorldMapUtils::GetMainMissionAbsoluteOrder(mission.Id) + 1);
    if (const MissionParam* known = progress.Missions.Find(mission.Id)) pin->SetState(known->State);
    missions.push_back(pin);
  }
}

Ref<BaseMission> MapRegionController::GetMission(std::string_view id) const {
  for (const Ref<BaseMission>& pin : missions) {
    if (pin && pin->Id() == id) return pin;
  }
  return nullptr;
}

void MapRegionController::ShowPathTo(std::string_view missionId, float share) {
  for (const MissionTrail& way : ways) {
    if (way.To != missionId) continue;
    auto gone = size_t(share * float(way.Steps.size()) + 0.5F);
    for (size_t i = 0; i < way.Steps.size(); i++) way.Steps[i]->Sprite = i < gone ? walkedStep : StepAhead;
  }
}

Engine::Coroutine MapRegionController::DrawPathTo(std::string missionId, float seconds) {
  Lib::Snd::SoundManager::Current()->PlaySfx("PathDraw");
  for (float t = 0; t < 1;) {
    t = std::min(1.0F, t + Engine::Time.Step / seconds);
    ShowPathTo(missionId, t);
    co_await Engine::NextFrame();
  }
}

}  // namespace App::Map
