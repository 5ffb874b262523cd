#include "figure/color_filter_addon.h"

namespace App::Vis {

void ColorFilterAddon::Add(Visual& visual) {
  if (visual.GetAddon<ColorFilterAddon>()) return;
  Ref<ColorFilterAddon> added = visual.Owner()->Add<ColorFilterAddon>();
  added->visual = &visual;
  visual.InsertAddon(added);
}

void ColorFilterAddon::Recolor(Vector3 color) {
  if (color == Vector3()) return visual->CommonReset.ResetMaterials();
  if (!material) material = std::make_unique<Engine::Material>("Materials/ColorFilter");
  material->SetFloat("_RMod", 1 + color.x);
  material->SetFloat("_GMod", 1 + color.y);
  material->SetFloat("_BMod", 1 + color.z);
  visual->CommonReset.SetMaterial(material.get());
}

}  // namespace App::Vis
