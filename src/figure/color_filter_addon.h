#pragma once

#include <memory>

#include "figure/visual.h"

namespace App::Vis {

// Lets a body glow in a colour: red when it is hit, green when it is poisoned. Every unit and summoner has it.
class ColorFilterAddon final : public Addon {
public:
  static void Add(Visual& visual);  // Once.

  void Recolor(Vector3 color);  // By how much its red, green and blue become stronger; zero is as by nature.
  void SetOriginal() { Recolor({}); }

private:
  Ref<Vis::Visual> visual;
  std::unique_ptr<Engine::Material> material;  // From its first colour on.
};

}  // namespace App::Vis
