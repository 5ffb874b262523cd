/*
 * Makes the map's component classes known to a world and supplies sample parameters for five of
 * its windows. The classes go into the registry of the world passed in, whereas the samples go
 * into the shared WindowSamples table under the window's name.
 */
#include "map/register.h"

#include "map/chapter_windows.h"
#include "map/episode_window.h"
#include "map/league_windows.h"
#include "map/map_handler.h"
#include "map/map_scene_controller.h"
#include "map/pve_content.h"
#include "map/region.h"
#include "map/region_swiper.h"
#include "map/world_map.h"
#include "ui/window_samples.h"

namespace App {

void RegisterMap(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<Map::WorldMap, Map::MapSceneController, Map::MapRegionSwiper, Map::MapRegionController>();
  // Includes components that the region code looks up on template objects, such as MapSlot and
  // Variant.
  classes.Add<Map::RegionLayer, Map::MapSlot, Map::Variant, Map::BaseMission, Map::Flag, Map::MapIcon>();
  classes.Add<Map::MapFinishButton, Map::MapHandler, Map::MapSky, Map::PageCounterMapView>();

  classes.Add<Ui::MapNotifController, Ui::PveContentController, Ui::ChapterHeroes, Ui::ChapterInfoController>();
  classes.Add<Ui::ChapterLockedController, Ui::EpisodeWindowController, Ui::FinishLeagueRewController>();
  classes.Add<Ui::LeagueIntroWindowController, Ui::LeagueTransitionController, Ui::LeagueIntro>();

  // Sample parameters that let tools open each window on its own.
  using Lib::Ui::WindowSamples;
  WindowSamples["ChapterInfoWindow"] = [] { return /*chapter*/ 1; };
  WindowSamples["ChapterLockedWindow"] = [] { return /*requiredArenaLeague*/ 2; };
  // Spelled out as std::string, because a bare literal would make the lambda return a const char*.
  WindowSamples["EpisodeWindow"] = [] { return std::string("league_1"); };
  WindowSamples["FinishLeagueRewardWindow"] = [] { return Ui::FinishChapterParams{}; };
  WindowSamples["LeagueIntroWindow"] = [] { return Ui::LeagueIntroParam{"2"}; };
}

}  // namespace App
