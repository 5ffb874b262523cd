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

// One star of a row: an empty place, and the star that lights up in it.
class SingleStar final : public Engine::Component {
public:
  CALLABLE(OnAnimationEvent)
  Ref<Engine::Animator> Animator() const { return Get<Engine::Animator>(); }
  Ref<Engine::Object> Fill() const { return Owner()->Child(0); }

  void OnAnimationEvent(const std::string& name);  // "start_particles", "finished".
  void SetToFront();
  void SetToBack();
};

// The row of stars below a hero, where a new one arrives with a show.
class StarsController final : public Engine::Component {
public:
  std::vector<Ref<SingleStar>> StarList;
  Ref<Engine::ParticleSystem> Particles;
  FIELDS(StarList, Particles)

  void SetStars(int stars);
  Engine::Coroutine PlayStarAddAnimation(int starAdded);  // From 1.
  void Finish();                                          // All that still move are done at once.
  void PlayParticles();
};

// A plain row of stars that grows when it has to.
class UnitStarsController final : public Lib::Ui::Controller {
public:
  RequiredRef<Engine::Object> StarRes;
  FIELDS(StarRes)

  void AddStars(int count, float preferredWidth = -1);  // So many are seen.
  void HideStars() { AddStars(0); }
};

}  // namespace App::Ui
