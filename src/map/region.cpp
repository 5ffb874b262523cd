/*
 * Builds one region of the map from its template: it places mission pins in the slots, divides the
 * footprints among the slots on the path, and shows the scenery that suits the tier. Slots,
 * missions and footprints are matched purely by their order, so reordering children in a template
 * changes which mission gets which position. Init fills the lists of pins and paths that the
 * lookup and the path drawing use later. It only appends to them, so it is meant to run once per
 * region.
 */
#include "map/region.h"

#include <algorithm>

#include "engine/core/frame_time.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "progress/world_map_utils.h"
#include "res/sound_manager.h"

namespace App::Map {

using Db::MissionTypes;

// With a ScrollFactor of 1.5 and an unscaled region at x = 4, the local x becomes 2, so the layer
// ends up at 6. A factor of 1 keeps it at local x 0, moving exactly with the region.
void RegionLayer::LateFrame() {
  Engine::Object& layer = *Owner();
  // The layer already moves with its parent, the region. Add only the difference.
  layer.SetLocalX((ScrollFactor - 1) * layer.Parent()->Position().x);
}

// An object in both lists ends up visible, because the second loop runs later. Likewise, the last
// filter wins for a shared renderer.
void Variant::Apply() const {
  for (const Ref<Engine::Object>& object : ObjectsToTurnOff) object->SetActive(false);
  for (const Ref<Engine::Object>& object : ObjectsToTurnOn) object->SetActive(true);
  for (const ColorFilter& filter : ColorFilters) {
    for (const Ref<Engine::SpriteRenderer>& renderer : filter.Renderers) renderer->Color = filter.Value;
  }
}

// Compares the name with the object names of the children. If several match, the first one wins,
// and the others are hidden.
void MapRegionController::SetVariant(std::string_view name) {
  if (!Variants) return;
  std::vector<Ref<Engine::Object>> variants = Variants->Children();
  auto selectedVariant = std::ranges::find_if(variants, [&](const auto& variant) { return variant->Name == name; });
  if (selectedVariant == variants.end()) selectedVariant = variants.begin();
  for (const Ref<Engine::Object>& variant : variants) variant->SetActive(variant == *selectedVariant);
  (*selectedVariant)->Get<Variant>()->Apply();
}

void MapRegionController::Init(const Usr::User& user, int league, int tier) {
  Usr::MapProgress progress = user.GetMapProgress(league, tier);
  // The path's pins are created before the camps' pins, which gives GetMissions its order.
  CreatePins(PvpSlotsRoot,
             WorldMapUtils::GetMissionDefinitionFor(league, tier, {MissionTypes::MapMain, MissionTypes::MapPvp}),
             progress);
  std::vector<const Db::Mission*> camps = WorldMapUtils::GetMissionDefinitionFor(league, tier, {MissionTypes::MapCamp});
  CreatePins(PveSlotsRoot, camps, progress);
  ShowScenery(tier, WorldMapUtils::GetTierInLeagueCount(league), camps.size());
  // Needs the pins, because each path takes its mission's ID from the pin in its slot. It also has
  // to run before ShowPathProgress, which uses the paths and the walked sprite found here.
  CreatePaths();
  // The template shows all footprints as walked. Reset those that lead to locked missions.
  for (const MissionPath& path : paths) {
    const MissionParam* mission = progress.Missions.Find(path.MissionId);
    // A mission without saved progress counts as locked.
    if (!mission || mission->State == MissionState::Locked) ShowPathProgress(path.MissionId, 0);
  }
}

// Assigns the footprints to the missions that they lead to. Each slot defines how many it gets.
void MapRegionController::CreatePaths() {
  std::vector<Ref<Engine::Object>> steps = Steps->Children();
  size_t stepIndex = 0;
  for (const Ref<Engine::Object>& slot : PvpSlotsRoot->Children()) {
    MissionPath path;
    if (Ref<BaseMission> pin = slot->FindInChildren<BaseMission>()) path.MissionId = pin->Id();
    // If the slots define 3 and 4 steps, the first gets footprints 0 to 2 and the second 3 to 6. A
    // slot without a pin still takes its share, so that later slots stay aligned. When the
    // footprints run out, the remaining slots get fewer or none.
    for (int i = 0; i < slot->Get<MapSlot>()->Steps && stepIndex < steps.size(); i++)
      path.Steps.push_back(steps[stepIndex++]->Get<Engine::SpriteRenderer>());
    if (!path.Steps.empty()) stepWalked = path.Steps.front()->Sprite;  // The template shows all footprints as walked.
    paths.push_back(std::move(path));
  }
}

void MapRegionController::ShowScenery(int tier, int tierCount, size_t campCount) {
  // In a league with a single tier, both are true: the start and finish objects are shown, and
  // neither connecting path is.
  bool isFirst = tier == 1, isLast = tier == tierCount;
  for (size_t i = 0; i < CampIslands.size(); i++) CampIslands[i]->SetActive(i < campCount);
  for (const Ref<Engine::Object>& object : StartLeagueGos) object->SetActive(isFirst);
  for (const Ref<Engine::Object>& object : FinishLeagueGos) object->SetActive(isLast);
  if (PathStart) PathStart->SetActive(!isFirst);
  if (PathContinue) PathContinue->SetActive(!isLast);
}

void MapRegionController::CreatePins(const Ref<Engine::Object>& slots, const std::vector<const Db::Mission*>& missions,
                                     const Usr::MapProgress& progress) {
  static constexpr auto pinPath = "Prefabs/Map/MissionPin";
  size_t missionIndex = 0;
  for (const Ref<Engine::Object>& slot : slots->Children()) {
    if (missionIndex >= missions.size()) break;
    const Db::Mission& mission = *missions[missionIndex++];
    Ref<BaseMission> pin =
        Engine::Instantiate(Engine::World::Current().Templates.Load(pinPath), slot)->Get<BaseMission>();
    pin->Owner()->Name = mission.Id;
    const MapSlot& mapSlot = *slot->Get<MapSlot>();
    bool isOnPath = mapSlot.Pvp;
    if (mapSlot.FlagLeft) pin->Flag->FlipToLeft();
    // The slot, not the mission's own type, decides whether the pin is a main or a side mission.
    pin->Init(mission, isOnPath ? BaseMission::MissionType::Main : BaseMission::MissionType::Side);
    if (isOnPath) pin->SetOrder(WorldMapUtils::GetMainMissionAbsoluteOrder(mission.Id) + 1);
    if (const MissionParam* missionState = progress.Missions.Find(mission.Id)) pin->SetState(missionState->State);
    pins.push_back(pin);
  }
}

Ref<BaseMission> MapRegionController::GetMission(std::string_view id) const {
  for (const Ref<BaseMission>& pin : pins) {
    if (pin && pin->Id() == id) return pin;
  }
  return nullptr;
}

void MapRegionController::ShowPathProgress(std::string_view missionId, float progress) {
  for (const MissionPath& path : paths) {
    if (path.MissionId != missionId) continue;
    // With 5 footprints and a progress of 0.5, 2.5 + 0.5 gives 3 walked ones. The progress mustn't
    // be negative, because the result is converted to an unsigned number.
    auto walkedCount = size_t(progress * float(path.Steps.size()) + 0.5F);  // Rounded to the nearest integer.
    for (size_t i = 0; i < path.Steps.size(); i++) path.Steps[i]->Sprite = i < walkedCount ? stepWalked : StepAhead;
  }
}

// Takes the ID by value, because the coroutine continues after the caller's string may be gone.
Engine::Coroutine MapRegionController::DrawPathTo(std::string missionId, float duration) {
  Lib::Snd::SoundManager::Current()->PlaySfx("PathDraw");
  float progress = 0;
  while (progress < 1) {
    // With a duration of 0.5 and a step of 0.125, progress grows by 0.25 per frame and reaches 1
    // in the fourth. The limit makes the last frame show the whole path.
    progress = std::min(1.0F, progress + Engine::Time.Step / duration);
    ShowPathProgress(missionId, progress);
    co_await Engine::NextFrame();
  }
}

}  // namespace App::Map
