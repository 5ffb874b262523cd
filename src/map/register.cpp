#include "map/register.h"

#include "map/map_scene_controller.h"
#include "map/region.h"
#include "map/region_swiper.h"
#include "map/world_map.h"

namespace App {

void RegisterMap(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Map::WorldMap>("WorldMap");
  classes.Add<Map::MapSceneController>("MapSceneController");
  classes.Add<Map::MapRegionSwiper>("MapRegionSwiper");
  classes.Add<Map::MapRegionController>("MapRegionController");
  classes.Add<Map::RegionLayer>("RegionLayer");
  classes.Add<Map::MapSlot>("MapSlot");
  classes.Add<Map::BaseMission>("BaseMission");
}

}  // namespace App
