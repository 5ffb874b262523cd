#pragma once

#include <string>
#include <vector>

#include "data/user.h"
#include "engine/core/animator.h"
#include "engine/core/collider.h"
#include "engine/core/coroutine.h"
#include "engine/draw/sprite_renderer.h"
#include "engine/draw/world_text.h"
#include "rewards/chest_info.h"

namespace App::Map {

// The flag at the player's current mission, with their portrait. A tap opens their profile.
class Flag final : public Engine::Component {
public:
  RequiredRef<Engine::Collider> Collider;
  RequiredRef<Engine::Animator> FlagAnimator;
  RequiredRef<Engine::Object> PortraitContainer;
  // The JSON template for the portrait. It is slow to instantiate, so this only happens when the flag is first shown.
  RequiredRef<Engine::Object> Portrait;
  FIELDS(Collider, FlagAnimator, PortraitContainer, Portrait)

  ::Event<> OnClick;
  void Open(bool instant);
  void Close(bool instant);
  void FlipToLeft();

  void PointerUp(bool isStillOver) override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
};

// An icon next to a mission's pin, showing the reward for the first victory. Touching it opens a popover with the
// reward's contents. For camps, the icon is purely decorative.
class MapIcon final : public Engine::Component {
public:
  RequiredRef<Engine::SpriteRenderer> Icon;
  // All available icons. The game database refers to them by file name, without the folder.
  std::vector<Ref<const Engine::Sprite>> MapIcons;
  FIELDS(Icon, MapIcons)

  void Init(const Db::Mission& mission);  // Shows nothing if the mission has no special reward.
  void Show(std::string_view mapIcon);    // Shows nothing if there is no icon with this name.
  bool HasReward() const { return bool(Icon->Sprite); }

  void PointerDown() override;
  void PointerUp(bool isStillOver) override;
  void Disabled() override { HidePopup(); }

private:
  void HidePopup();

  std::string chestId;  // Empty if the reward isn't a chest.
  int coins = 0, gems = 0;
  Ref<Ui::ChestRewardInfo> popup;
};

// A mission's pin on the map. Shows whether the mission is finished, next or locked, and whether it is a camp or a
// battle against a boss or another player.
class BaseMission final : public Engine::Component {
public:
  enum class MissionType { Main, Side };

  RequiredRef<Engine::CircleCollider> Collider;  // Enabled while the pin can be tapped.
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Map::Flag> Flag;
  RequiredRef<Engine::WorldText> Label;
  RequiredRef<MapIcon> Reward;
  RequiredRef<Engine::SpriteRenderer> Face;  // The boss's portrait.
  FIELDS(Collider, Animator, Flag, Label, Reward, Face)

  ::Event<const std::string& /*mission*/> OnClick;

  const std::string& Id() const { return id; }
  void Init(const Db::Mission& mission, MissionType type);
  void SetState(MissionState state);
  void SetOrder(int order);  // Sets the number on the pin. Missions are numbered consecutively across all regions.

  void OpenFlag(bool instant);
  void CloseFlag(bool instant);
  bool IsFlagShown = false;
  void PopIn();
  void PlayUnlockAnim();  // Makes the pin's lock burst.

  void Created() override;
  void PointerUp(bool isStillOver) override;

private:
  void ShowParts();

  std::string id;
  const Db::Mission* mission = nullptr;
  MissionType type = MissionType::Main;
  MissionState state = MissionState::Locked;
};

}  // namespace App::Map
