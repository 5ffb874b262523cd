#pragma once

#include <string>

#include "engine/core/animator.h"
#include "engine/core/collider.h"
#include "engine/core/coroutine.h"

namespace App::Map {

// The portal at the end of a league. It opens when the league's last mission has been won. Additional effects appear
// once the quest rewards for all of the league's regions have also been claimed. Tapping the open portal finishes the
// league, unless the next one requires a higher arena league.
class MapFinishButton final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Sign;       // Stands in front of the portal. Its position depends on the region.
  RequiredRef<Engine::Object> Enpowered;  // The additional effects for finished quests.
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Engine::BoxCollider> Collider;  // Enabled while the portal is open.
  FIELDS(Sign, Enpowered, Animator, Collider)
  CALLABLE(AnimationEnded)

  ::Event<> OnClick;
  bool Locked = false;  // True while the region's introduction animates the portal.

  void PlaceSign(Vector3 position);  // Moves the sign, and extends the collider to include it.
  void SetVisible(bool visible) { Owner()->SetActive(visible); }
  void SetEnpowered(bool isEnpowered) { Enpowered->SetActive(isEnpowered); }
  void SetUnlockState();  // Opens the portal without an animation.
  void PlayLockAnim();
  Engine::Coroutine PlayUnlockAnim();
  Engine::Coroutine PlayPopInAnimation();    // Makes the portal appear.
  Engine::Coroutine PlayJumpOutAnimation();  // Makes the portal jump ahead to the league's next region.
  void AnimationEnded(const std::string& name);

  void Created() override;
  void PointerUp(bool isStillOver) override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

private:
  Engine::Coroutine PlayUntilFinished(std::string trigger);

  bool isAnimating = false;
  Rect portalArea;  // The collider's area without the sign.
};

}  // namespace App::Map
