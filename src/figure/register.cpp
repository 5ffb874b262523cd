#include "figure/register.h"

#include "figure/animator_wrapper.h"
#include "figure/bar.h"
#include "figure/beam.h"
#include "figure/destruction_component.h"
#include "figure/figure.h"
#include "figure/projectile_visual.h"
#include "figure/props.h"
#include "figure/prototype.h"
#include "figure/skin_color.h"

namespace App {

void RegisterFigure(Engine::World& world) {
  world.Classes.Add<Vis::Figure>("Figure");
  world.Classes.Add<Vis::Prototype>("Prototype");
  world.Classes.Add<Vis::Visual>("Visual");
  world.Classes.Add<Vis::ProjectileVisual>("ProjectileVisual");
  world.Classes.Add<Vis::AnimationTriggerModifier>("AnimationTriggerModifier");
  world.Classes.Add<Vis::Bar>("Bar");
  world.Classes.Add<Vis::Beam>("Beam");
  world.Classes.Add<Vis::SkinColor>("SkinColor");
  world.Classes.Add<Vis::SkinColorsDef>("SkinColorsDef");
  world.Classes.Add<Vis::DestructionComponent>("DestructionComponent");
  world.Classes.Add<Vis::DropItem>("DropItem");
  world.Classes.Add<Vis::CageHangingEffect>("CageHangingEffect");
  world.Classes.Add<Vis::MushroomBumpEffect>("MushroomBumpEffect");
  world.Classes.Add<Vis::RangeEffectModificator>("RangeEffectModificator");
}

}  // namespace App
