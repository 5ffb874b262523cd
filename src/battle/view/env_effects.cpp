#include "battle/view/env_effects.h"

#include <numbers>

#include "battle/view/battle_env.h"

namespace App::Vis {

namespace {

struct RainProperty {
  float MaxDirection;  // Used both as the drops' angle in degrees and as their sideways speed.
  int Rate;
};
constexpr RainProperty rainProperties[] = {{3, 50}, {8, 120}, {12, 200}};

}  // namespace

void RainEnvEffect::Run() {
  const RainProperty& rain = rainProperties[size_t(rainType)];
  rainPS->Rate = float(rain.Rate);
  dropPS->Rate = float(rain.Rate / 4);
  // Heavier rain is more slanted and drifts sideways faster.
  rainPS->StartRotation = {-rain.MaxDirection, -rain.MaxDirection};
  for (Engine::ParticleSystem::Particle& drop : rainPS->Live) drop.Velocity = {rain.MaxDirection, 0};
  rainPS->Play();
  dropPS->Play();
}

void RainEnvEffect::Stop() {
  rainPS->Stop();
  dropPS->Stop();
}

void RainEnvEffect::Frame() {
  Ref<BattleEnv> env = Owner()->FindInParents<BattleEnv>();
  if (env && env->BattleCamera) Owner()->SetX(env->BattleCamera->Position().x);
}

}  // namespace App::Vis
