/*
 * Shows star ratings and animates stars that are added. PlayStarAddAnimation lifts a star above
 * its surroundings on a canvas of its own and triggers its animator, whose events return through
 * OnAnimationEvent to start the particles or lower the star again. UnitStarsController is simpler:
 * it creates plain stars as they are needed.
 */
#include "cards/stars_controller.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/layout.h"
#include "engine/core/templates.h"
#include "res/sound_manager.h"
#include "ui/ui_manager.h"

namespace App::Ui {

constexpr int StarOrderOffset = 250;
constexpr float StarAnimTime = 2.4f;

void SingleStar::OnAnimationEvent(const std::string& name) {
  if (name == "start_particles") Owner()->FindInParents<StarsController>()->PlayParticles();
  else if (name == "finished") SetToBack();
}

void SingleStar::SetToFront() {
  Ref<Engine::Canvas> parentCanvas =
      Owner()->FindInParents<StarsController>()->Owner()->FindInParents<Engine::Canvas>();
  Ref<Engine::Canvas> canvas = Lib::Ui::UiManager::InsertCanvas(*Fill());
  // With a parent order of 100, the star is drawn at 350; without a parent canvas, at 250.
  canvas->Order = (parentCanvas ? parentCanvas->SortingCanvas()->Order : 0) + StarOrderOffset;
}

// Can run twice for one star, from the "finished" event and at the end of PlayStarAddAnimation, so
// both components are checked first.
void SingleStar::SetToBack() {
  if (Ref<Engine::Raycaster> raycaster = Fill()->Get<Engine::Raycaster>()) raycaster->Destroy();
  if (Ref<Engine::Canvas> canvas = Fill()->Get<Engine::Canvas>()) canvas->Destroy();
}

void StarsController::SetStars(int stars) {
  for (int i = 0; i < int(StarList.size()); i++) {
    const Ref<SingleStar>& star = StarList[size_t(i)];
    if (Ref<Engine::Animator> animator = star->Animator()) animator->Speed = 1;  // Finish may have increased the speed.
    star->Fill()->SetActive(i < stars);
  }
}

Engine::Coroutine StarsController::PlayStarAddAnimation(int starAdded) {
  // Stars are counted from 1, so star 3 is StarList[2]. A number outside the list ends the
  // coroutine without a wait.
  if (starAdded < 1 || starAdded > int(StarList.size())) co_return;
  Ref<SingleStar> star = StarList[size_t(starAdded - 1)];
  star->Fill()->SetActive(true);
  star->SetToFront();
  if (Ref<Engine::Animator> animator = star->Animator()) {
    animator->Trigger("play");
    // Makes the animator apply its first pose this frame. Otherwise, the star would appear in its final position for
    // one frame.
    animator->SetEnabled(false);
    animator->SetEnabled(true);
  }
  // Waits a fixed time instead of asking the animator, so it also ends for a star without one.
  // Finish doesn't shorten this wait.
  co_await Engine::Seconds(StarAnimTime);
  star->SetToBack();
}

void StarsController::Finish() {
  constexpr float almostImmediately = 100;
  for (const Ref<SingleStar>& star : StarList) {
    if (Ref<Engine::Animator> animator = star->Animator()) animator->Speed = almostImmediately;
  }
}

void StarsController::PlayParticles() {
  Lib::Snd::SoundManager::Current()->PlaySfx("StarUp");
  if (Particles) Particles->Play();
}

void UnitStarsController::AddStars(int count, float preferredWidth) {
  // Creates just the missing stars and keeps surplus ones for reuse. With 5 children and a count
  // of 3, none are created and the last two are hidden below. The width applies to newly created
  // stars only.
  for (int i = Owner()->ChildCount(); i < count; i++) {
    Ref<Engine::Object> star = Engine::Instantiate(StarRes, Owner());
    // With -1, the stars keep the width of their template.
    if (preferredWidth != -1) star->GetOrAdd<Engine::LayoutElement>()->SetWidth(preferredWidth);
  }
  for (int i = 0; i < Owner()->ChildCount(); i++) Owner()->Child(i)->SetActive(i < count);
}

}  // namespace App::Ui
