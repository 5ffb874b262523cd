#include "figure/register.h"

#include "figure/figure.h"
#include "figure/prototype.h"

namespace App {

void RegisterFigure(Engine::World& world) {
  world.Classes.Add<Vis::Figure>("Figure");
  world.Classes.Add<Vis::Prototype>("Prototype");
}

}  // namespace App
