#include "figure/register.h"

#include "figure/figure.h"

namespace App {

void RegisterFigure(Engine::World& world) {
  world.Classes.Add<Vis::Figure>("Figure");
}

}  // namespace App
