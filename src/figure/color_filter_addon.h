#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "figure/visual.h"

namespace App::Vis {

// Colours that have a name: Prefabs/Battle/ColorFilterDb.
class ColorFilterDb final : public Core::BehaviourGod {
public:
  struct Filter {
    std::string Name;
    Vector3 ColorMod;  // By how much red, green and blue become stronger.
    FIELDS(Name, ColorMod)
  };
  std::vector<Filter> Filters;
  FIELDS(Filters)
};

// Lets a body glow in a colour: red when it is hit, green when it is poisoned. Every unit and summoner has it.
class ColorFilterAddon final : public Addon {
public:
  static void Add(Visual& visual);  // Once.

  void Recolor(Vector3 color);  // By how much its red, green and blue become stronger; zero is as by nature.
  void Recolor(std::string_view filterName);  // Nothing for an unknown one.
  void SetOriginal() { Recolor(Vector3()); }

private:
  Ref<Vis::Visual> visual;
  std::unique_ptr<Engine::Material> material;  // From its first colour on.
};

}  // namespace App::Vis
