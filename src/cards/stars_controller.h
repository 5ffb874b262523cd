#pragma once

#include <string>
#include <vector>

#include "engine/canvas/image.h"
#include "engine/core/animator.h"
#include "engine/core/coroutine.h"
#include "engine/draw/particles.h"
#include "ui/controller.h"

namespace App::Ui {

class StarsController;

// A single star in a row of stars. Its child is visible once the star has been earned.
class SingleStar final : public Engine::Component {
public:
  CALLABLE(OnAnimationEvent)
  Ref<Engine::Animator> Animator() const { return Get<Engine::Animator>(); }
  Ref<Engine::Object> Fill() const { return Owner()->Child(0); }

  void OnAnimationEvent(const std::string& name);  // Expects "start_particles" or "finished".
  void SetToFront();
  void SetToBack();
};

// The row of stars below a hero. New stars appear with an animation.
class StarsController final : public Engine::Component {
public:
  std::vector<Ref<SingleStar>> StarList;
  Ref<Engine::ParticleSystem> Particles;
  FIELDS(StarList, Particles)

  void SetStars(int stars);
  Engine::Coroutine PlayStarAddAnimation(int starAdded);  // Adds a star with an animation. `starAdded` counts from 1.
  void Finish();  // Speeds up all running animations, so that they end almost immediately.
  void PlayParticles();
};

// A simple row of stars without animations.
class UnitStarsController final : public Lib::Ui::Controller {
public:
  RequiredRef<Engine::Object> StarRes;
  FIELDS(StarRes)

  void AddStars(int count, float preferredWidth = -1);  // Shows exactly `count` stars.
  void HideStars() { AddStars(0); }
};

}  // namespace App::Ui
