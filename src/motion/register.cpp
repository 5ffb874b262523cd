#include "motion/register.h"

#include "motion/custom_particle_pool.h"

namespace App {

void RegisterMotion(Engine::World& world) {
  world.Classes.Add<Vis::CustomParticle>("CustomParticle");
  world.Classes.Add<Vis::CustomParticlePool>("CustomParticlePool");
}

}  // namespace App
