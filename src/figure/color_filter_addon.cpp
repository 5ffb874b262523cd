/*
 * Tints a body by giving its sprites a material with adjustable colour factors. A filter name is
 * first looked up in a template, and its colour then takes the same path as a colour passed
 * directly.
 */
#include "figure/color_filter_addon.h"

#include <algorithm>

#include "engine/core/world.h"

namespace App::Vis {

void ColorFilterAddon::Add(Visual& visual) {
  if (visual.GetAddon<ColorFilterAddon>()) return;
  Ref<ColorFilterAddon> addon = visual.Owner()->Add<ColorFilterAddon>();
  // Recolor uses this pointer without a check, so it must be set before the first tint.
  addon->visual = &visual;
  visual.InsertAddon(addon);
}

void ColorFilterAddon::Recolor(Vector3 color) {
  if (color == Vector3()) return visual->CommonReset.ResetMaterials();  // {0, 0, 0} means no filter.
  if (!material) material = std::make_unique<Engine::Material>("Materials/ColorFilter");
  // A value of 0.2 gives a factor of 1.2, and -0.5 gives 0.5.
  material->SetFloat("_RMod", 1 + color.x);
  material->SetFloat("_GMod", 1 + color.y);
  material->SetFloat("_BMod", 1 + color.z);
  visual->CommonReset.SetMaterial(material.get());
}

void ColorFilterAddon::Recolor(std::string_view filterName) {
  Ref<Engine::Object> table = Engine::World::Current().Templates.Load("Prefabs/Battle/ColorFilterDb");
  if (!table) return;
  const auto& filters = table->Get<ColorFilterDb>()->Filters;
  auto found = std::ranges::find(filters, filterName, &ColorFilterDb::Filter::Name);
  if (found != filters.end()) Recolor(found->ColorMod);
}

}  // namespace App::Vis
