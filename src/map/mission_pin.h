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

// "You are here": it carries the player's own face. A tap on it shows who one is.
class Flag final : public Engine::Component {
public:
  RequiredRef<Engine::Collider> Collider;
  RequiredRef<Engine::Animator> FlagAnimator;
  RequiredRef<Engine::Object> PortraitContainer;
  RequiredRef<Engine::Object> Portrait;  // Its template. It takes time, so it is made when the flag first goes up.
  FIELDS(Collider, FlagAnimator, PortraitContainer, Portrait)

  ::Event<> OnClick;
  void Open(bool instant);
  void Close(bool instant);
  void HangLeft();

  void PointerUp(bool isStillOver) override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;
};

// What the first victory brings, as a small picture beside the pin. Whoever touches it reads what is in it.
// Beside a camp it is just a picture.
class MapIcon final : public Engine::Component {
public:
  RequiredRef<Engine::SpriteRenderer> Icon;
  std::vector<Ref<const Engine::Sprite>> MapIcons;  // The game database names them without their folder.
  FIELDS(Icon, MapIcons)

  void Init(const Db::Mission& mission);  // Nothing for a mission that brings nothing special.
  void Show(std::string_view mapIcon);    // Nothing for one that there isn't.
  bool HasReward() const { return bool(Icon->Sprite); }

  void PointerDown() override;
  void PointerUp(bool isStillOver) override;
  void Disabled() override { HidePopup(); }

private:
  void HidePopup();

  std::string chestId;  // Or coins and gems.
  int coins = 0, gems = 0;
  Ref<Ui::ChestRewardInfo> popup;
};

// A mission on the map. It tells at a glance what is won, next, locked, a camp or another player.
class BaseMission final : public Engine::Component {
public:
  enum class MissionType { Main, Side };

  RequiredRef<Engine::CircleCollider> Collider;  // Without it nobody can press the pin.
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Map::Flag> Flag;
  RequiredRef<Engine::WorldText> Label;
  RequiredRef<MapIcon> Reward;
  RequiredRef<Engine::SpriteRenderer> Face;  // Of a boss.
  FIELDS(Collider, Animator, Flag, Label, Reward, Face)

  ::Event<const std::string& /*mission*/> OnClick;

  const std::string& Id() const { return id; }
  void Init(const Db::Mission& mission, MissionType type);
  void SetState(MissionState state);
  void SetOrder(int order);  // Its number on the whole way.

  void OpenFlag(bool instant);
  void CloseFlag(bool instant);
  bool FlagShown = false;
  void PopIn();
  void PlayUnlockAnim();  // Its lock bursts.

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
