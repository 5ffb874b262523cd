#include "motion/register.h"

#include "motion/arrangement.h"
#include "motion/canvas_scalers.h"
#include "motion/curves.h"
#include "motion/custom_particle_pool.h"
#include "motion/framed_movie.h"
#include "motion/full_energy_glow.h"
#include "motion/magnets.h"
#include "motion/material_animators.h"
#include "motion/photo.h"
#include "motion/sorting.h"
#include "motion/spline.h"
#include "motion/sprite_helpers.h"
#include "motion/sprite_swapper.h"
#include "motion/transform_animator.h"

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
  classes.Add<Vis::Ren2Tex>("Ren2Tex");
  classes.Add<Lib::Vis::Camera2Texture>("Camera2Texture");
  classes.Add<Vis::DestroyAfterTicks>("DestroyAfterTicks");
  classes.Add<Vis::DestroyOnFinishParticle>("DestroyOnFinishParticle");
  classes.Add<Vis::Skinable>("Skinable");
  classes.Add<Vis::SpriteMesh>("SpriteMesh");
  classes.Add<Lib::FramedMovie>("FramedMovie");
  classes.Add<Vis::MagnetPlane>("MagnetPlane");
  classes.Add<Vis::SpriteMagnetMinus>("SpriteMagnetMinus");
  classes.Add<Vis::CircleMagnetPlus>("CircleMagnetPlus");
  classes.Add<Vis::CustomParticle>("CustomParticle");
  classes.Add<Vis::CustomParticlePool>("CustomParticlePool");
  classes.Add<Vis::FullEnergyGlow>("FullEnergyGlow");
  classes.Add<Vis::FullEnergyGlowSimple>("FullEnergyGlowSimple");

  // The effects kit.
  classes.Add<Quillon::AlphaGroup>("AlphaGroup");
  classes.Add<Quillon::ColorBasicAnimator>("ColorBasicAnimator");
  classes.Add<Quillon::DynamicMaterialAnimator>("DynamicMaterialAnimator");
  classes.Add<Quillon::ShinyAnimator>("ShinyAnimator");
  classes.Add<Quillon::AlphaMaskBasic>("AlphaMaskBasic");
  classes.Add<Quillon::ClipRotation>("ClipRotation");
  classes.Add<Quillon::ParticleSea>("ParticleSea");
  classes.Add<Quillon::DynamicMaterial>("DynamicMaterial");
  classes.Add<Quillon::DynamicMaterialGroup>("DynamicMaterialGroup");
  classes.Add<Quillon::MonoGraphic>("MonoGraphic");
  classes.Add<Quillon::TransformAnimatorUltimate>("TransformAnimatorUltimate");
  classes.Add<Quillon::CanvasScalerCustom>("CanvasScalerCustom");
  classes.Add<Quillon::ScaleConstantRatio>("ScaleConstantRatio");
  classes.Add<Quillon::ScaleCustomByCanvas>("ScaleCustomByCanvas");
  classes.Add<Quillon::ScaleImageFullscreen>("ScaleImageFullscreen");
  classes.Add<Quillon::CanvasScalerAdvanced>("CanvasScalerAdvanced");
}

}  // namespace App
