/*
 * Keeps the portal's collider, visibility and animations in step. Created stores the collider's
 * own area, which PlaceSign later combines with the sign, so Created has to run first.
 * SetUnlockState and PlayUnlockAnim enable the collider. Locking disables it, and so do the pop-in
 * and jump-out coroutines, which then wait for AnimationEnded to clear isAnimating.
 */
#include "map/map_finish_button.h"

#include <algorithm>

#include "engine/core/template_requirements.h"
#include "res/sound_manager.h"

namespace App::Map {

void MapFinishButton::Created() {
  SetEnpowered(false);
  Collider->SetEnabled(false);
  // Offset is the centre: offset (0, 1) and size (2, 4) give the corners (-1, -1) and (1, 3).
  portalArea = Rect::Between(Collider->Offset - Collider->Size / 2, Collider->Offset + Collider->Size / 2);
}

void MapFinishButton::PlaceSign(Vector3 position) {
  constexpr Vector2 halfSize = {0.9F, 0.45F};
  Sign->SetLocalPosition(position);
  // The union starts from portalArea, not from the current collider, so repeated calls don't
  // accumulate old sign positions.
  Vector2 signMin = position.xy() - halfSize;
  Vector2 signMax = position.xy() + halfSize;
  // The bounding box of the portal and its sign.
  Rect area = Rect::Between({std::min(portalArea.Min().x, signMin.x), std::min(portalArea.Min().y, signMin.y)},
                            {std::max(portalArea.Max().x, signMax.x), std::max(portalArea.Max().y, signMax.y)});
  Collider->Offset = area.Center();
  Collider->Size = area.Size();
}

void MapFinishButton::DeclareRequirements(Engine::TemplateRequirements& needs) const {
  // PlayUntilFinished waits until these two animations call AnimationEnded with the given name.
  needs.Trigger(Animator, "popin", "AnimationEnded", "PopIn");
  needs.Trigger(Animator, "jumpout", "AnimationEnded", "JumpOut");
  needs.Trigger(Animator, "unlock");
  needs.Trigger(Animator, "lock");
  needs.State(Animator, "Unlocked");
}

void MapFinishButton::SetUnlockState() {
  Collider->SetEnabled(true);
  constexpr float end = 1;  // Skips the animation.
  Animator->Play("Unlocked", end);
}

void MapFinishButton::PlayLockAnim() {
  Animator->Trigger("lock");
  Collider->SetEnabled(false);
}

Engine::Coroutine MapFinishButton::PlayUnlockAnim() {
  co_await Engine::Seconds(1);
  SetVisible(true);
  Animator->Trigger("unlock");
  Lib::Snd::SoundManager::Current()->PlaySfx("PortalOpen");
  co_await Engine::Seconds(1);
  Collider->SetEnabled(true);
}

Engine::Coroutine MapFinishButton::PlayPopInAnimation() { return PlayUntilFinished("popin"); }
Engine::Coroutine MapFinishButton::PlayJumpOutAnimation() { return PlayUntilFinished("jumpout"); }

// Taken by value because the callers pass a temporary, which is gone once they have returned the
// coroutine.
Engine::Coroutine MapFinishButton::PlayUntilFinished(std::string trigger) {
  SetVisible(true);
  Collider->SetEnabled(false);
  // Set before the trigger. Otherwise an AnimationEnded sent during the trigger would be
  // overwritten, and the wait wouldn't end.
  isAnimating = true;
  Animator->Trigger(trigger);
  co_await Engine::Until([this] { return !isAnimating; });
}

void MapFinishButton::AnimationEnded(const std::string& name) {
  if (name == "PopIn" || name == "JumpOut") isAnimating = false;
}

void MapFinishButton::PointerUp(bool isStillOver) {
  if (isStillOver) OnClick();
}

}  // namespace App::Map
