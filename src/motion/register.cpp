/*
 * Adds the component classes from the headers included here to the class registry of the world it
 * is given. A new component needs both its header and an entry in one of the lists.
 */
#include "motion/register.h"

#include "motion/arrangement.h"
#include "motion/canvas_scalers.h"
#include "motion/capture.h"
#include "motion/curves.h"
#include "motion/custom_particle_pool.h"
#include "motion/framed_movie.h"
#include "motion/full_energy_glow.h"
#include "motion/magnets.h"
#include "motion/material_animators.h"
#include "motion/sorting.h"
#include "motion/spline.h"
#include "motion/sprite_helpers.h"
#include "motion/sprite_swapper.h"
#include "motion/transform_animator.h"

namespace App {

// FastUpdateMono is left out because it is local to its source file, where FastUpdate::Initialize
// adds it directly.
void RegisterMotion(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  // Inside namespace App, a plain `Vis::` means App::Vis, so classes from the other Vis namespace
  // need the full `Lib::Vis::`.
  classes.Add<Lib::Vis::SortingLayer, Lib::Vis::PathPositionOverrider, Vis::SortingOrderKeeper, Lib::Vis::Spline>();
  classes.Add<Lib::Vis::AnimCurve, Vis::LayoutList, Vis::Rotate, Vis::RandomTransform>();
  // This is the only call that passes a string, so Grid can't simply be merged into the lists
  // around it.
  classes.Add<Lib::Vis::Grid>("WorldGrid");
  classes.Add<Lib::Vis::HorizontalAligner, Vis::SpriteSwapper, Vis::SpriteButton, Vis::SpriteAnchor>();
  classes.Add<Vis::SpriteVisibility, Vis::Ren2Tex, Lib::Vis::Camera2Texture, Vis::DestroyAfterTicks>();
  classes.Add<Vis::DestroyOnFinishParticle, Vis::Skinable, Vis::SpriteMesh, Lib::FramedMovie, Vis::MagnetPlane>();
  classes.Add<Vis::SpriteMagnetMinus, Vis::CircleMagnetPlus, Vis::CustomParticle, Vis::CustomParticlePool>();
  // The subclass needs its own entry, since both can be used as components.
  classes.Add<Vis::FullEnergyGlow, Vis::FullEnergyGlowSimple>();

  // Animated effects, and components that adapt a canvas to the screen.
  classes.Add<Quillon::AlphaGroup, Quillon::ColorBasicAnimator, Quillon::DynamicMaterialAnimator>();
  // OwnMaterialEffect is abstract, so only its subclasses AlphaMaskBasic and ClipRotation are
  // listed.
  classes.Add<Quillon::ShinyAnimator, Quillon::AlphaMaskBasic, Quillon::ClipRotation, Quillon::ParticleSea>();
  classes.Add<Quillon::DynamicMaterial, Quillon::DynamicMaterialGroup, Quillon::MonoGraphic>();
  classes.Add<Quillon::TransformAnimatorUltimate, Quillon::CanvasScalerCustom, Quillon::ScaleConstantRatio>();
  classes.Add<Quillon::ScaleCustomByCanvas, Quillon::ScaleImageFullscreen, Quillon::CanvasScalerAdvanced>();
}

}  // namespace App
