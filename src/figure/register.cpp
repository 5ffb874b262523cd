/*
 * Adds the figure component types to the class registry of the world that is passed in.
 * AnimatorCulling and Icon aren't in the lists: their static Add methods create them directly on
 * an object.
 */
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
  world.Classes.Add<Vis::Figure, Vis::Prototype, Vis::SkinColorsDef, Vis::SkinColor, Vis::SummonerCustomGroup>();
  world.Classes.Add<Vis::CustomVisualData, Vis::CustomVisualDataResolver, Vis::CustomVisualDataContainer>();
  // These are the concrete variant components. Their base class PrefabVariant isn't listed,
  // because it only supplies default methods that do nothing.
  world.Classes.Add<Vis::PrefabGameObjectVariant, Vis::SpriteRendererVariant, Vis::SpriteSwapperVariant>();
  world.Classes.Add<Vis::ColorForcer, Vis::ColorFilterDb, Vis::VisualPreset, Vis::VisualPresetController>();
  world.Classes.Add<Vis::VisualMaterials, Vis::Visual, Vis::ProjectileVisual, Vis::AnimationTriggerModifier>();
  world.Classes.Add<Vis::Bar, Vis::Beam, Vis::VisibilityNotifier, Vis::PoiList, Vis::Pivot, Vis::PositionKeeper>();
  world.Classes.Add<Vis::PositionRandomizer, Vis::ScreenPosition, Vis::ActiveLimit, Vis::ActiveLimitRoot>();
  world.Classes.Add<Vis::DestructionComponent, Vis::DropItem, Vis::CageHangingEffect, Vis::MushroomBumpEffect>();
  world.Classes.Add<Vis::RangeEffectModificator>();
}

}  // namespace App
