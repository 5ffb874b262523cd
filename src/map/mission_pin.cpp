#include "map/mission_pin.h"

#include <algorithm>
#include <set>

#include "base/text.h"
#include "common/experimentation.h"
#include "data/chest_records.h"
#include "data/data.h"
#include "engine/core/template_requirements.h"
#include "engine/core/templates.h"
#include "engine/core/world.h"
#include "engine/draw/material.h"
#include "map/world_map.h"
#include "progress/world_map_utils.h"
#include "res/resource_manager.h"
#include "res/sound_manager.h"
#include "ui/game.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"

namespace App::Map {

using Db::MissionTypes;
using Extensions::GetFilename;
using Lib::Ui::UiManager;

// Flag

void Flag::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  needs.Trigger(FlagAnimator, "open");
  needs.Trigger(FlagAnimator, "close");
  needs.State(FlagAnimator, "Idle");
}

void Flag::Open(bool instant) {
  if (PortraitContainer->Children().empty()) Engine::Instantiate(Portrait, PortraitContainer);
  Owner()->SetActive(true);
  if (instant) FlagAnimator->Play("Idle", 1);
  else FlagAnimator->Trigger("open");
}

void Flag::Close(bool instant) {
  if (!Owner()->IsActiveSelf()) return;
  if (instant) Owner()->SetActive(false);
  else FlagAnimator->Trigger("close");
}

// Mirrors the flag, but mirrors the portrait back, so that it still looks to the right.
void Flag::HangLeft() {
  Owner()->SetLocalScale({-1, 1, 1});
  PortraitContainer->SetLocalScale({-1, 1, 1});
}

void Flag::PointerUp(bool isStillOver) {
  if (isStillOver) OnClick();
}

// Reward

void MapIcon::Init(const Db::Mission& mission) {
  const Db::Data& data = Player().Data;
  const Db::MissionRewards* oneTimeReward =
      Player().HasFeature(Experimentation::RewardsOnMap) ? data.SpecialMissionRewards.Find(mission.Id) : nullptr;
  if (oneTimeReward && (oneTimeReward->OneTimeHC > 0 || oneTimeReward->OneTimeSC > 0)) {
    coins = oneTimeReward->OneTimeSC;
    gems = oneTimeReward->OneTimeHC;
    Show(gems > 0 ? "shop_gems_pack" : "shop_coins_pack");
  } else if (mission.MapIcon.ends_with("chest")) {
    const Db::ProgressTile& tile = data.MapProgress.at(size_t(mission.League - 1)).at(size_t(mission.Tier - 1));
    const Db::MissionRewardOverride* chestOverride = data.OverrideChests.Find(mission.Id);
    chestId = chestOverride                      ? chestOverride->Overriden
              : mission.MapIcon == "Silverchest" ? tile.SilverChest
                                                 : tile.GoldenChest;
    Icon->Sprite =
        UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + data.SlotChests[chestId].ChestType);
  }
}

void MapIcon::Show(std::string_view mapIcon) {
  auto found = std::ranges::find_if(MapIcons, [&](const auto& icon) { return GetFilename(icon->Path) == mapIcon; });
  Icon->Sprite = found == MapIcons.end() ? nullptr : *found;
}

// Shows the contents on the half of the screen that the finger doesn't cover.
void MapIcon::PointerDown() {
  if (chestId.empty() && coins == 0 && gems == 0) return;
  if (Ref<WorldMap> map = Owner()->FindInParents<WorldMap>(); !map || !map->CanProcessTouchOnTheMap()) return;
  UiManager& ui = *UiManager::Current();
  ui.PopoverManager.Open(this, [this] { HidePopup(); });
  if (!popup)
    popup = ui.Context.ResourceManager->Instantiate<Ui::ChestRewardInfo>("Prefabs/Ui/Components/Menu/ChestRewardInfo");
  Ref<Engine::Object> panel = popup->Owner();
  panel->SetParent(ui.SceneCanvas->TopPanel, Engine::KeepTransform::Local);
  panel->SetLocalScale(1);
  panel->SetLocalPosition({Owner()->Position().x < 0 ? 300.0F : -300.0F, 0});
  panel->SetActive(true);
  if (!chestId.empty()) return popup->Show(chestId);
  popup->SetGuaranteedReward(coins, gems, 0, 0, 0, 0, 0);
  popup->SetPossibleReward(false, false, false, false);
}

void MapIcon::PointerUp(bool) { UiManager::Current()->PopoverManager.ReleaseTouch(*this); }

void MapIcon::HidePopup() {
  if (popup) popup->Owner()->Destroy();
  popup = nullptr;
}

// Pin

void BaseMission::Created() {
  Flag->Owner()->SetActive(false);
  Collider->SetEnabled(false);  // SetState enables it if the mission can be started.
}

void BaseMission::Init(const Db::Mission& newMission, MissionType newType) {
  mission = &newMission;
  id = mission->Id;
  type = newType;
  if (type == MissionType::Main) return Reward->Init(*mission);
  constexpr float heightAboveFire = 0.95F;
  Reward->Owner()->SetLocalY(heightAboveFire);
  // Only decoration. It mustn't catch taps on the pins around it.
  Reward->Owner()->Get<Engine::Collider>()->SetEnabled(false);
  Reward->Show(mission->MapIcon);
}

void BaseMission::SetState(MissionState newState) {
  state = newState;
  bool isOpen = state == MissionState::Unlocked ||
                (state == MissionState::Finished && Player().HasFeature(Experimentation::RepeatableMissions));
  Collider->SetEnabled(isOpen);
  Flag->Collider->SetEnabled(isOpen);
  ShowParts();
}

// Activates the parts of the pin that match its type and state.
void BaseMission::ShowParts() {
  bool isLocked = state == MissionState::Locked, isDone = state == MissionState::Finished,
       isNext = state == MissionState::Unlocked;
  bool isBoss = type == MissionType::Main && mission->EnemyTeam && mission->EnemyTeam->Boss;
  std::set<std::string_view> parts = {"shadow"};
  if (type == MissionType::Side) {
    parts.insert({isLocked ? "disc-camp-locked" : "disc-camp", isLocked ? "tent-locked" : "tent",
                  isLocked ? "again-locked" : "again"});
    if (!isLocked) parts.insert({"logs", "fire"});
  } else {
    parts.insert("Label");
    if (isNext) parts.insert({"shine", "ring"});
    parts.insert(isLocked ? "disc-locked" : isDone ? "disc-done" : isBoss ? "disc-boss" : "disc-next");
    if (FlagShown) {
      // The flag covers the space above the pin.
    } else if (isBoss) {
      parts.insert({isLocked ? "horns-locked" : isDone ? "horns-done" : "horns", "Face"});
    } else if (mission->MissionType == MissionTypes::MapPvp) {
      parts.insert({isLocked ? "drop-locked" : "drop", "swords"});
    }
  }
  if (isLocked) parts.insert(type == MissionType::Side ? "lock-camp" : "lock");
  if (isDone) parts.insert(type == MissionType::Side ? "tick-camp" : "tick");
  Ref<Engine::Object> drawn = Find("Parts");
  for (const Ref<Engine::Object>& part : drawn->Children()) part->SetActive(parts.contains(part->Name));
  if (isBoss) {
    Face->Sprite =
        Engine::World::Current().Assets.Load<Engine::Sprite>("Sprites/Profiles/" + mission->EnemyTeam->SkinId);
    Face->Material = isLocked ? UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale") : nullptr;
  }
  drawn->SetLocalScale(isNext && type == MissionType::Main ? 1.16F : 1);
  bool isTaken = isDone && type == MissionType::Main;  // Camps keep their image.
  Reward->Owner()->SetActive(Reward->HasReward() && !isTaken && !FlagShown);
}

void BaseMission::SetOrder(int order) { Label->Value = std::to_string(order); }

void BaseMission::OpenFlag(bool instant) {
  FlagShown = true;
  Flag->Open(instant);
  if (mission) ShowParts();
}

void BaseMission::CloseFlag(bool instant) {
  FlagShown = false;
  Flag->Close(instant);
  if (mission) ShowParts();
}

void BaseMission::PopIn() { Animator->Trigger("popin"); }

void BaseMission::PlayUnlockAnim() {
  Animator->Trigger("unlock");
  Game().SoundManager->PlaySfx("MapUnlock");
}

void BaseMission::PointerUp(bool isStillOver) {
  if (isStillOver) OnClick(id);
}

}  // namespace App::Map
