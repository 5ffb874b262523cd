#pragma once

#include <string>

#include "engine/core/animator.h"
#include "engine/core/collider.h"
#include "engine/core/routine.h"

namespace App::Map {

// The portal at the end of a league: closed at first, open when the league's last mission is won, and grander when all
// its quests are done too. Whoever goes through it finishes the league.
class MapFinishButton final : public Engine::Component {
public:
  Must<Engine::Object> Sign;       // In front of it; each region has its own place for that.
  Must<Engine::Object> Enpowered;  // What makes it grander.
  Must<Engine::Animator> Animator;
  Must<Engine::BoxCollider> Collider;  // Only an open one can be pressed.
  FIELDS(Sign, Enpowered, Animator, Collider)
  CALLABLE(AnimationEnded)

  ::Event<> OnClick;
  bool Locked = false;  // The region's introduction has it for now.

  void PlaceSign(Vector3 at);  // It can be pressed, too, wherever it stands.
  void SetVisible(bool visible) { Owner()->SetActive(visible); }
  void SetEnpowered(bool isEnpowered) { Enpowered->SetActive(isEnpowered); }
  void SetUnlockState();  // Open, at once.
  void PlayLockAnim();
  Engine::Routine PlayUnlockAnim();
  Engine::Routine PlayPopInAnimation();    // Before the player's eyes...
  Engine::Routine PlayJumpOutAnimation();  // ... or away, where the league goes on.
  void AnimationEnded(const std::string& name);

  void Created() override;
  void PointerUp(bool isStillOver) override;
  void Declare(Engine::Needs& needs) const override;

private:
  Engine::Routine Play(std::string trigger);

  bool isMoving = false;
  Rect portal;  // Where that can be pressed.
};

}  // namespace App::Map
