#include "figure/register.h"

#include "figure/animator_wrapper.h"
#include "figure/bar.h"
#include "figure/beam.h"
#include "figure/color_filter_addon.h"
#include "figure/customisation.h"
#include "figure/destruction_component.h"
#include "figure/figure.h"
#include "figure/placement.h"
#include "figure/projectile_visual.h"
#include "figure/props.h"
#include "figure/prototype.h"
#include "figure/skin_color.h"
#include "figure/unit_addons.h"
#include "figure/variants.h"
#include "figure/visual_preset.h"

namespace App {

void RegisterFigure(Engine::World& world) {
  world.Classes.Add<Vis::Figure>("Figure");
  world.Classes.Add<Vis::Prototype>("Prototype");
  world.Classes.Add<Vis::SkinColorsDef>("SkinColorsDef");
  world.Classes.Add<Vis::SkinColor>("SkinColor");
  world.Classes.Add<Vis::SummonerCustomGroup>("SummonerCustomGroup");
  world.Classes.Add<Vis::CustomVisualData>("CustomVisualData");
  world.Classes.Add<Vis::CustomVisualDataResolver>("CustomVisualDataResolver");
  world.Classes.Add<Vis::CustomVisualDataContainer>("CustomVisualDataContainer");
  world.Classes.Add<Vis::PrefabGameObjectVariant>("PrefabGameObjectVariant");
  world.Classes.Add<Vis::SpriteRendererVariant>("SpriteRendererVariant");
  world.Classes.Add<Vis::SpriteSwapperVariant>("SpriteSwapperVariant");
  world.Classes.Add<Vis::ColorForcer>("ColorForcer");
  world.Classes.Add<Vis::ColorFilterDb>("ColorFilterDb");
  world.Classes.Add<Vis::VisualPreset>("VisualPreset");
  world.Classes.Add<Vis::VisualPresetController>("VisualPresetController");
  world.Classes.Add<Vis::VisualMaterials>("VisualMaterials");
  world.Classes.Add<Vis::Visual>("Visual");
  world.Classes.Add<Vis::ProjectileVisual>("ProjectileVisual");
  world.Classes.Add<Vis::AnimationTriggerModifier>("AnimationTriggerModifier");
  world.Classes.Add<Vis::Bar>("Bar");
  world.Classes.Add<Vis::Beam>("Beam");
  world.Classes.Add<Vis::VisibilityNotifier>("VisibilityNotifier");
  world.Classes.Add<Vis::PoiList>("PoiList");
  world.Classes.Add<Vis::Pivot>("Pivot");
  world.Classes.Add<Vis::PositionKeeper>("PositionKeeper");
  world.Classes.Add<Vis::PositionRandomizer>("PositionRandomizer");
  world.Classes.Add<Vis::ScreenPosition>("ScreenPosition");
  world.Classes.Add<Vis::ActiveLimit>("ActiveLimit");
  world.Classes.Add<Vis::ActiveLimitRoot>("ActiveLimitRoot");
  world.Classes.Add<Vis::DestructionComponent>("DestructionComponent");
  world.Classes.Add<Vis::DropItem>("DropItem");
  world.Classes.Add<Vis::CageHangingEffect>("CageHangingEffect");
  world.Classes.Add<Vis::MushroomBumpEffect>("MushroomBumpEffect");
  world.Classes.Add<Vis::RangeEffectModificator>("RangeEffectModificator");
}

}  // namespace App
