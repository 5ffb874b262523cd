#include "motion/register.h"

#include "motion/arrangement.h"
#include "motion/curves.h"
#include "motion/custom_particle_pool.h"
#include "motion/full_energy_glow.h"
#include "motion/sorting.h"
#include "motion/spline.h"
#include "motion/sprite_helpers.h"
#include "motion/sprite_swapper.h"

namespace App {

void RegisterMotion(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Lib::Vis::SortingLayer>("SortingLayer");
  classes.Add<Lib::Vis::PathPositionOverrider>("PathPositionOverrider");
  classes.Add<Vis::SortingOrderKeeper>("SortingOrderKeeper");
  classes.Add<Lib::Vis::Spline>("Spline");
  classes.Add<Lib::Vis::AnimCurve>("AnimCurve");
  classes.Add<Vis::LayoutList>("LayoutList");
  classes.Add<Vis::Rotate>("Rotate");
  classes.Add<Vis::RandomTransform>("RandomTransform");
  classes.Add<Lib::Vis::Grid>("WorldGrid");
  classes.Add<Lib::Vis::HorizontalAligner>("HorizontalAligner");
  classes.Add<Vis::SpriteSwapper>("SpriteSwapper");
  classes.Add<Vis::SpriteButton>("SpriteButton");
  classes.Add<Vis::SpriteAnchor>("SpriteAnchor");
  classes.Add<Vis::SpriteVisibility>("SpriteVisibility");
  classes.Add<Vis::DestroyAfterTicks>("DestroyAfterTicks");
  classes.Add<Vis::DestroyOnFinishParticle>("DestroyOnFinishParticle");
  classes.Add<Vis::Skinable>("Skinable");
  classes.Add<Vis::CustomParticle>("CustomParticle");
  classes.Add<Vis::CustomParticlePool>("CustomParticlePool");
  classes.Add<Vis::FullEnergyGlow>("FullEnergyGlow");
  classes.Add<Vis::FullEnergyGlowSimple>("FullEnergyGlowSimple");
}

}  // namespace App
