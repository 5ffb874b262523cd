#include "map/map_finish_button.h"

#include "engine/core/needs.h"
#include "motion/visual_utils.h"
#include "res/sound_manager.h"

namespace App::Map {

void MapFinishButton::Created() {
  SetEnpowered(false);
  Collider->SetEnabled(false);
}

void MapFinishButton::Declare(Engine::Needs& needs) const {
  needs.Trigger(Animator, "popin", "AnimationEnded", "PopIn");
  needs.Trigger(Animator, "jumpout", "AnimationEnded", "JumpOut");
  needs.Trigger(Animator, "unlock");
  needs.Trigger(Animator, "lock");
  needs.State(Animator, "Unlocked");
}

void MapFinishButton::SetUnlockState() {
  Collider->SetEnabled(true);
  Animator->Play("Unlocked", 1);
}

void MapFinishButton::PlayLockAnim() {
  Animator->Trigger("lock");
  Collider->SetEnabled(false);
}

Engine::Routine MapFinishButton::PlayUnlockAnim() {
  co_await Engine::Seconds(1);
  SetVisible(true);
  Animator->Trigger("unlock");
  Lib::Snd::SoundManager::Current()->PlaySfx("PortalOpen");
  co_await Engine::Seconds(1);
  Collider->SetEnabled(true);
}

Engine::Routine MapFinishButton::PlayPopInAnimation() { return Play("popin"); }
Engine::Routine MapFinishButton::PlayJumpOutAnimation() { return Play("jumpout"); }

Engine::Routine MapFinishButton::Play(std::string trigger) {
  SetVisible(true);
  Collider->SetEnabled(false);
  isMoving = true;
  Animator->Trigger(trigger);
  co_await Engine::Until([this] { return !isMoving; });
}

void MapFinishButton::AnimationEnded(const std::string& name) {
  if (name == "PopIn" || name == "JumpOut") isMoving = false;
}

void MapFinishButton::PointerUp(bool) {
  if (!Lib::Vis::Utils::IsPointerOverUIObject()) OnClick();
}

}  // namespace App::Map
