#pragma once

#include <string>

#include "engine/core/animator.h"
#include "engine/core/collider.h"
#include "engine/core/coroutine.h"

namespace App::Map {

// The portal at the end of a league: closed at first, open when the league's last mission is won, and grander when all
// its quests are done too. Whoever goes through it finishes the league.
class MapFinishButton final : public Engine::Component {
public:
  RequiredRef<Engine::Object> Sign;       // In front of it; each region has its own place for that.
  RequiredRef<Engine::Object> Enpowered;  // What makes it grander.
  RequiredRef<Engine::Animator> Animator;
  RequiredRef<Engine::BoxCollider> Collider;  // Only an open one can be pressed.
  FIELDS(Sign, Enpowered, Animator, Collider)
  CALLABLE(AnimationEnded)

  ::Event<> OnClick;
  bool Locked = false;  // The region's introduction has it for now.

  void PlaceSign(Vector3 at);  // It can be pressed, too, wherever it stands.
  void SetVisible(bool visible) { Owner()->SetActive(visible); }
  void SetEnpowered(bool isEnpowered) { Enpowered->SetActive(isEnpowered); }
  void SetUnlockState();  // Open, at once.
  void PlayLockAnim();
  Engine::Coroutine PlayUnlockAnim();
  Engine::Coroutine PlayPopInAnimation();    // Before the player's eyes...
  Engine::Coroutine PlayJumpOutAnimation();  // ... or away, where the league goes on.
  void AnimationEnded(const std::string& name);

  void Created() override;
  void PointerUp(bool isStillOver) override;
  void DeclareRequirements(Engine::TemplateRequirements& needs) const override;

private:
  Engine::Coroutine Play(std::string trigger);

  bool isMoving = false;
  Rect portal;  // Where that can be pressed.
};

}  // namespace App::Map
