#pragma once

#include "engine/core/component_class.h"
#include "engine/draw/particles.h"
#include "motion/curves.h"
#include "motion/spline.h"

namespace App::Vis {

class BattleEnv;

// An effect that is part of an environment, such as rain. It runs for as long as the environment exists and isn't
// controlled by the battle's IEffectManager.
class EnvEffect : public Engine::Component {
public:
  virtual void Run() = 0;
  virtual void Stop() = 0;
};

// Rain that fills the view, with drops that hit the ground. Currently unused.
class RainEnvEffect final : public EnvEffect {
public:
  enum class RainType { Light, Normal, Strong };
  void Run() override;
  void Stop() override;
  void Frame() override;  // Follows the camera.

  FIELDS(Named("RainType", rainType), Named("RainPS", rainPS), Named("DropPS", dropPS))

private:
  RainType rainType = RainType::Normal;
  Ref<Engine::ParticleSystem> rainPS, dropPS;
};
ENUM_NAMES(RainEnvEffect::RainType, Light, Normal, Strong)

// The path of a camera flight over the field, for benchmarking the device's rendering speed. Currently unused.
class EnvFlyThrough final : public Engine::Component {
public:
  // Components of the same object.
  Ref<Lib::Vis::Spline> FlySpline;
  Ref<Lib::Vis::AnimCurve> ZoomCurve;
  void Created() override {
    FlySpline = Get<Lib::Vis::Spline>();
    ZoomCurve = Get<Lib::Vis::AnimCurve>();
  }
};

}  // namespace App::Vis
