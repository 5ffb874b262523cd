#pragma once

#include "engine/core/component_class.h"
#include "engine/draw/particles.h"
#include "motion/curves.h"
#include "motion/spline.h"

namespace App::Vis {

class BattleEnv;

// What goes on in a place for as long as it is there. The place starts it; the battle's effects know nothing of it.
class EnvEffect : public Engine::Component {
public:
  virtual void Run() = 0;
  virtual void Stop() = 0;
};

// Rain over all that one sees, and the drops that it leaves on the ground.
class RainEnvEffect final : public EnvEffect {
public:
  enum class RainType { Light, Normal, Strong };
  void Run() override;
  void Stop() override;
  void Frame() override;  // It follows the camera.

  FIELDS(Named("RainType", rainType), Named("RainPS", rainPS), Named("DropPS", dropPS))

private:
  RainType rainType = RainType::Normal;
  Ref<Engine::ParticleSystem> rainPS, dropPS;
};
ENUM_NAMES(RainEnvEffect::RainType, Light, Normal, Strong)

// A flight over the field, to see how fast a device draws it.
class EnvFlyThrough final : public Engine::Component {
public:
  Ref<Lib::Vis::Spline> FlySpline;  // Beside it.
  Ref<Lib::Vis::AnimCurve> ZoomCurve;
  void Created() override {
    FlySpline = Get<Lib::Vis::Spline>();
    ZoomCurve = Get<Lib::Vis::AnimCurve>();
  }
};

}  // namespace App::Vis
