#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "figure/visual.h"

namespace App::Vis {

// Named colour filters. Defined in the template "Prefabs/Battle/ColorFilterDb".
class ColorFilterDb final : public Core::BehaviourGod {
public:
  struct Filter {
    std::string Name;
    Vector3 ColorMod;  // Added to the red, green and blue factors, so 0 has no effect.
    FIELDS(Name, ColorMod)
  };
  std::vector<Filter> Filters;
  FIELDS(Filters)
};

// Tints a body. Every unit and summoner in a battle has this addon.
class ColorFilterAddon final : public Addon {
public:
  static void Add(Visual& visual);  // Does nothing if the body already has this addon.

  // Tints the body. `color` is added to the red, green and blue factors, so {0, 0, 0} restores the original colours.
  void Recolor(Vector3 color);
  void Recolor(std::string_view filterName);  // Does nothing if there is no such filter.
  void SetOriginal() { Recolor(Vector3()); }

private:
  Ref<Vis::Visual> visual;
  std::unique_ptr<Engine::Material> material;  // Created when the body is first tinted.
};

}  // namespace App::Vis
