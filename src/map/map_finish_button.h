#pragma once

#include <string>

#include "engine/core/animator.h"
#include "engine/core/collider.h"
#include "engine/core/coroutine.h"

namespace App::Map {

// The portal at the end of a league. It opens when the league's last mission has been won, and gets additional effects
// when the rewards for the quests of all its regions have been claimed, too. A tap on the open portal finishes the
// league, unless the next one requires a higher league in the arena.
class MapFinishButton final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Sign;       // Stands in front of the portal. Its position depends on the region.
  RequiredRef<Engine::Object> Enpowered;  // The effects that appear when the league's quests are done, too.
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Engine::BoxCollider> Collider;  // Enabled while the portal is open.
  FIELDS(Sign, Enpowered, Animator, Collider)
  CALLABLE(AnimationEnded)

  ::Event<> OnClick;
  bool Locked = false;  // True while the introduction of the region animates the portal.

  void PlaceSign(Vector3 position);  // Moves the sign and extends the collider, so that the sign can be tapped, too.
  void SetVisible(bool visible) { Owner()->SetActive(visible); }
  void SetEnpowered(bool isEnpowered) { Enpowered->SetActive(isEnpowered); }
  void SetUnlockState();  // Opens the portal without an animation.
  void PlayLockAnim();
  Engine::Coroutine PlayUnlockAnim();
  Engine::Coroutine PlayPopInAnimation();    // Makes the portal appear.
  Engine::Coroutine PlayJumpOutAnimation();  // Hides the portal, because the league continues in another region.
  void AnimationEnded(const std::string& name);

  void Created() override;
  void PointerUp(bool isStillOver) override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

private:
  Engine::Coroutine PlayUntilFinished(std::string trigger);

  bool isAnimating = false;
  Rect portalArea;  // The area of the collider without the sign.
};

}  // namespace App::Map
