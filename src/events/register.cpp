#include "events/register.h"

#include "events/map_notif_item.h"

namespace App {

void RegisterEvents(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<MapNotifItemController>("MapNotifItemController");
}

}  // namespace App
