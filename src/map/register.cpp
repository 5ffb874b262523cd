#include "map/register.h"

#include "map/map_scene_controller.h"
#include "map/world_map.h"

namespace App {

void RegisterMap(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Map::WorldMap>("WorldMap");
  classes.Add<Map::MapSceneController>("MapSceneController");
}

}  // namespace App
