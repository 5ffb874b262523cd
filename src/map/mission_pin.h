#pragma once

#include <string>
#include <vector>

#include "data/user.h"
#include "engine/core/animator.h"
#include "engine/core/collider.h"
#include "engine/draw/world_text.h"

namespace App::Map {

// A mission on the map. It tells at a glance what is won, next, locked, a camp or another player; the flag says where one is.
class BaseMission final : public Engine::Component {
public:
  enum class MissionType { Main, Side };

  Ref<Engine::CircleCollider> Collider;  // Without it nobody can press the pin.
  Ref<Engine::Animator> Animator;
  Ref<Engine::Object> Flag;
  Ref<Engine::Animator> FlagAnimator;
  Ref<Engine::WorldText> Label;
  FIELDS(Collider, Animator, Flag, FlagAnimator, Label)

  ::Event<const std::string& /*mission*/> OnClick;

  const std::string& Id() const { return id; }
  void Init(std::string missionId, MissionType type);
  void SetState(MissionState state, Db::MissionTypes kind, bool isBoss);
  void SetOrder(int order);  // Its number on the whole way.

  // The flag goes up and down by itself, or is there at once.
  void OpenFlag(bool instant);
  void CloseFlag(bool instant);
  bool FlagShown = false;
  void PopIn();

  void Created() override;
  void PointerUp(bool isStillOver) override;

private:
  void ShowParts(const std::vector<std::string>& names);

  std::string id;
  MissionType type = MissionType::Main;
};

}  // namespace App::Map
