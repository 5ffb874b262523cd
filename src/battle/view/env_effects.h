#pragma once

#include "engine/draw/particles.h"
#include "figure/effects.h"
#include "motion/curves.h"
#include "motion/spline.h"

namespace App::Vis {

class BattleEnv;

// What goes on in a place for as long as it is there. The place starts it; the battle's effects know nothing of it.
class EnvEffect : public Engine::Component, public IEffect {
public:
  Ref<IEffectManager> EffectManager() const override { return manager; }
  void SetEffectManager(Ref<IEffectManager> to) override { manager = to; }
  std::string Name() const override { return Component::Owner()->Name; }
  const std::string& Id() const override { return id; }
  void SetId(std::string to) override { id = std::move(to); }
  Ref<Engine::Object> Owner() const override { return nullptr; }
  Ref<Engine::Object> Go() const override { return Component::Owner(); }
  void Update() override {}
  void Run() override {}
  bool Stop() override { return true; }
  void Frame() override { Update(); }

protected:
  std::string id;

private:
  Ref<IEffectManager> manager;
};

// Rain over all that one sees, and the drops that it leaves on the ground.
class RainEnvEffect final : public EnvEffect {
public:
  enum class RainType { Light, Normal, Strong };
  RainEnvEffect() { id = "RainEnvEffect"; }

  bool IsRunning() const override { return isRunning; }
  void Run() override;
  bool Stop() override;
  void Update() override;  // It follows the camera.

  FIELDS(Named("RainType", rainType), Named("RainPS", rainPS), Named("DropPS", dropPS))

private:
  RainType rainType = RainType::Normal;
  Ref<Engine::ParticleSystem> rainPS, dropPS;
  bool isRunning = false;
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
