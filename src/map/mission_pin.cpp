/*
 * Shows missions as pins with a flag and a reward icon, and passes on taps. Init has to come
 * before SetState, because ShowParts reads the mission, which is kept as a pointer and must
 * outlive its use by the pin. SetState decides whether the pin can be tapped, and ShowParts then
 * derives everything visible from the pin's kind, its state and the flag. Opening or closing the
 * flag runs ShowParts again, since the flag takes the place of the parts above the pin.
 */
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

void Flag::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  needs.Trigger(FlagAnimator, "open");
  needs.Trigger(FlagAnimator, "close");
  needs.State(FlagAnimator, "Idle");
}

void Flag::Open(bool instant) {
  if (PortraitContainer->Children().empty()) Engine::Instantiate(Portrait, PortraitContainer);
  Owner()->SetActive(true);
  constexpr float end = 1;  // Skips the animation.
  if (instant) FlagAnimator->Play("Idle", end);
  else FlagAnimator->Trigger("open");
}

void Flag::Close(bool instant) {
  // Closing a hidden flag does nothing, so callers needn't check first.
  if (!Owner()->IsActiveSelf()) return;
  if (instant) Owner()->SetActive(false);
  else FlagAnimator->Trigger("close");
}

// Mirrors the flag. The portrait is mirrored again, so that it still faces right.
void Flag::FlipToLeft() {
  Owner()->SetLocalScale({-1, 1, 1});
  PortraitContainer->SetLocalScale({-1, 1, 1});
}

void Flag::PointerUp(bool isStillOver) {
  if (isStillOver) OnClick();
}

// Returns the ID of the chest for the first victory.
static const std::string& GetChestId(const Db::Mission& mission) {
  const Db::Data& data = Player().Data;
  // League and Tier are 1-based: league 2, tier 3 is found at indexes 1 and 2.
  const Db::ProgressTile& tile = data.MapProgress.at(size_t(mission.League - 1)).at(size_t(mission.Tier - 1));
  const Db::MissionRewardOverride* chestOverride = data.OverrideChests.Find(mission.Id);
  // An override for this mission wins over the region's chests. Without one, every icon other than
  // "Silverchest" gets the golden chest.
  if (chestOverride) return chestOverride->Overriden;
  return mission.MapIcon == "Silverchest" ? tile.SilverChest : tile.GoldenChest;
}

void MapIcon::Init(const Db::Mission& mission) {
  const Db::Data& data = Player().Data;
  const Db::MissionRewards* oneTimeReward =
      Player().HasFeature(Experimentation::RewardsOnMap) ? data.SpecialMissionRewards.Find(mission.Id) : nullptr;
  // Coins or gems take precedence over a chest. With the feature off, the pointer is null and only
  // the chest is considered.
  if (oneTimeReward && (oneTimeReward->OneTimeHC > 0 || oneTimeReward->OneTimeSC > 0)) {
    coins = oneTimeReward->OneTimeSC;
    gems = oneTimeReward->OneTimeHC;
    // Gems decide the icon if there are both: 100 coins and 5 gems show the gem pack, while the
    // popover still receives both amounts.
    Show(gems > 0 ? "shop_gems_pack" : "shop_coins_pack");
  } else if (mission.MapIcon.ends_with("chest")) {
    chestId = GetChestId(mission);
    Icon->Sprite =
        UiManager::Current()->Resources->GetSprite("chests", "battlechest_" + data.SlotChests[chestId].ChestType);
  }
}

void MapIcon::Show(std::string_view mapIcon) {
  auto icon = std::ranges::find_if(MapIcons, [&](const auto& sprite) { return GetFilename(sprite->Path) == mapIcon; });
  Icon->Sprite = icon == MapIcons.end() ? nullptr : *icon;
}

// Lists the reward's contents in the opposite half of the screen, where the player's finger doesn't cover them.
void MapIcon::PointerDown() {
  // Camps stop here, because BaseMission only calls Show for them and never fills in these values.
  if (chestId.empty() && coins == 0 && gems == 0) return;
  if (Ref<WorldMap> map = Owner()->FindInParents<WorldMap>(); !map || !map->CanProcessTouchOnTheMap()) return;
  UiManager& ui = *UiManager::Current();
  ui.PopoverManager.Open(this, [this] { HidePopup(); });
  // HidePopup destroys the popup and clears the reference, so a new one is created for the next
  // touch after that.
  if (!popup)
    popup = ui.Context.ResourceManager->Instantiate<Ui::ChestRewardInfo>("Prefabs/Ui/Components/Menu/ChestRewardInfo");
  Ref<Engine::Object> panel = popup->Owner();
  panel->SetParent(ui.SceneCanvas->TopPanel, Engine::KeepTransform::Local);
  panel->SetLocalScale(1);
  constexpr float distanceFromCenter = 300;
  // An icon left of x = 0 puts the panel at +300, any other at -300.
  panel->SetLocalPosition({Owner()->Position().x < 0 ? distanceFromCenter : -distanceFromCenter, 0});
  panel->SetActive(true);
  if (!chestId.empty()) return popup->Show(chestId);
  popup->SetGuaranteedReward(coins, gems, 0, 0, 0, 0, 0);  // No cards of any rarity.
  popup->SetPossibleReward(false, false, false, false);
}

void MapIcon::PointerUp(bool) { UiManager::Current()->PopoverManager.ReleaseTouch(*this); }

// Called by the popover manager and also from Disabled, possibly when there is no popup.
void MapIcon::HidePopup() {
  if (popup) popup->Owner()->Destroy();
  popup = nullptr;
}

namespace {

// The states and kinds of pins, as bit masks for the table below.
constexpr unsigned Bit(MissionState state) { return 1U << unsigned(state); }
// Each state has its own bit, so a table row can name several: Next | Done matches either.
constexpr unsigned Locked = Bit(MissionState::Locked), Next = Bit(MissionState::Unlocked),
                   Done = Bit(MissionState::Finished), AnyState = Locked | Next | Done;
// Kinds are powers of two, so they combine in the same way: OnPath is 1 + 2 + 4 = 7, and AnyKind
// is 15.
constexpr unsigned Ordinary = 1, Boss = 2, Pvp = 4, Camp = 8, OnPath = Ordinary | Boss | Pvp, AnyKind = OnPath | Camp;

// A part of the pin template, and when it is visible.
struct PinPart {
  std::string_view Name;
  unsigned Kinds;
  unsigned States;
  bool IsAbovePin = false;  // Hidden while the player's flag is at the pin.
};
// The names must match the children of "Parts" in the pin's template. A child without a row here
// stays hidden. Only the first row with a name is used, so a part that needs several kinds or
// states has to combine them in one row.
constexpr PinPart pinParts[] = {
    {"shadow", AnyKind, AnyState},

    {"disc-locked", OnPath, Locked},
    {"disc-next", Ordinary | Pvp, Next},
    {"disc-boss", Boss, Next},
    {"disc-done", OnPath, Done},
    {"shine", OnPath, Next},
    {"ring", OnPath, Next},
    {"Label", OnPath, AnyState},
    {"lock", OnPath, Locked},
    {"tick", OnPath, Done},

    {"Face", Boss, AnyState, true},
    {"horns-locked", Boss, Locked, true},
    {"horns", Boss, Next, true},
    {"horns-done", Boss, Done, true},
    {"swords", Pvp, AnyState, true},
    {"drop-locked", Pvp, Locked, true},
    {"drop", Pvp, Next | Done, true},

    {"disc-camp-locked", Camp, Locked},
    {"tent-locked", Camp, Locked},
    {"again-locked", Camp, Locked},
    {"disc-camp", Camp, Next | Done},
    {"tent", Camp, Next | Done},
    {"again", Camp, Next | Done},
    {"logs", Camp, Next | Done},
    {"fire", Camp, Next | Done},
    {"lock-camp", Camp, Locked},
    {"tick-camp", Camp, Done},
};

// The order matters: a side mission is a camp even if its enemy is a boss, and a boss takes
// precedence over PvP. Boss is only returned if EnemyTeam exists, which ShowParts relies on when
// it loads the boss's face.
unsigned GetPinKind(const Db::Mission& mission, BaseMission::MissionType type) {
  if (type == BaseMission::MissionType::Side) return Camp;
  if (mission.EnemyTeam && mission.EnemyTeam->Boss) return Boss;
  return mission.MissionType == MissionTypes::MapPvp ? Pvp : Ordinary;
}

}  // namespace

void BaseMission::Created() {
  Flag->Owner()->SetActive(false);
  Collider->SetEnabled(false);  // SetState enables it if the mission can be started.
}

void BaseMission::Init(const Db::Mission& newMission, MissionType newType) {
  mission = &newMission;
  id = mission->Id;
  type = newType;
  // Missions on the main path end here, with an icon that reacts to touch. The rest applies to
  // camps only.
  if (type == MissionType::Main) return Reward->Init(*mission);

  // Optional camps have their own image above the campfire.
  constexpr float heightAboveFire = 0.95F;
  Reward->Owner()->SetLocalY(heightAboveFire);
  // The image is purely decorative and mustn't catch taps on nearby pins.
  Reward->Owner()->Get<Engine::Collider>()->SetEnabled(false);
  Reward->Show(mission->MapIcon);
}

void BaseMission::SetState(MissionState newState) {
  state = newState;
  // Locked missions can't be tapped, and finished ones only if missions are repeatable. The flag
  // has its own collider, which follows the same rule.
  bool canBeTapped = state == MissionState::Unlocked ||
                     (state == MissionState::Finished && Player().HasFeature(Experimentation::RepeatableMissions));
  Collider->SetEnabled(canBeTapped);
  Flag->Collider->SetEnabled(canBeTapped);
  ShowParts();
}

// Activates the parts of the pin that match its kind and state.
void BaseMission::ShowParts() {
  unsigned kind = GetPinKind(*mission, type);
  auto isVisible = [&](const std::string& name) {
    const PinPart* part = std::ranges::find(pinParts, name, &PinPart::Name);
    // For example, a finished boss pin with the flag shows "disc-done", as Boss is part of OnPath
    // and the state is Done. "horns-done" matches too, but stays hidden because it is above the
    // pin.
    if (part == std::end(pinParts) || (part->IsAbovePin && IsFlagShown)) return false;
    return (part->Kinds & kind) != 0 && (part->States & Bit(state)) != 0;
  };
  Ref<Engine::Object> partsRoot = Find("Parts");
  for (const Ref<Engine::Object>& part : partsRoot->Children()) part->SetActive(isVisible(part->Name));

  if (kind == Boss) {
    bool isLocked = state == MissionState::Locked;
    Face->Sprite =
        Engine::World::Current().Assets.Load<Engine::Sprite>("Sprites/Profiles/" + mission->EnemyTeam->SkinId);
    Face->Material = isLocked ? UiManager::Current()->Resources->GetSharedMaterial("UiGrayscale") : nullptr;
  }
  constexpr float nextMissionScale = 1.16F;
  bool isNextOnPath = kind != Camp && state == MissionState::Unlocked;
  // The 1 matters as well: it shrinks the pin back once its mission is finished.
  partsRoot->SetLocalScale(isNextOnPath ? nextMissionScale : 1);
  bool isRewardTaken = kind != Camp && state == MissionState::Finished;  // Camps keep their image.
  // The icon needs a sprite and gives way to the flag. On the main path it also disappears after
  // the victory.
  Reward->Owner()->SetActive(Reward->HasReward() && !isRewardTaken && !IsFlagShown);
}

void BaseMission::SetOrder(int order) { Label->Value = std::to_string(order); }

void BaseMission::OpenFlag(bool instant) {
  // Set before ShowParts, which reads it. If the pin has no mission yet, the flag is remembered
  // here and taken into account by the next SetState.
  IsFlagShown = true;
  Flag->Open(instant);
  if (mission) ShowParts();
}

void BaseMission::CloseFlag(bool instant) {
  IsFlagShown = false;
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
