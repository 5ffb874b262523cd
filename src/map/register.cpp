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
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Map::WorldMap>("WorldMap");
  classes.Add<Map::MapSceneController>("MapSceneController");
  classes.Add<Map::MapRegionSwiper>("MapRegionSwiper");
  classes.Add<Map::MapRegionController>("MapRegionController");
  classes.Add<Map::RegionLayer>("RegionLayer");
  classes.Add<Map::MapSlot>("MapSlot");
  classes.Add<Map::Variant>("Variant");
  classes.Add<Map::BaseMission>("BaseMission");
  classes.Add<Map::Flag>("Flag");
  classes.Add<Map::MapIcon>("MapIcon");
  classes.Add<Map::MapFinishButton>("MapFinishButton");
  classes.Add<Map::MapHandler>("MapHandler");
  classes.Add<Map::MapSky>("MapSky");
  classes.Add<Map::PageCounterMapView>("PageCounterMapView");

  classes.Add<Ui::MapNotifController>("MapNotifController");
  classes.Add<Ui::PveContentController>("PveContentController");
  classes.Add<Ui::ChapterHeroes>("ChapterHeroes");
  classes.Add<Ui::ChapterInfoController>("ChapterInfoController");
  classes.Add<Ui::ChapterLockedController>("ChapterLockedController");
  classes.Add<Ui::EpisodeWindowController>("EpisodeWindowController");
  classes.Add<Ui::FinishLeagueRewController>("FinishLeagueRewController");
  classes.Add<Ui::LeagueIntroWindowController>("LeagueIntroWindowController");
  classes.Add<Ui::LeagueTransitionController>("LeagueTransitionController");
  classes.Add<Ui::LeagueIntro>("LeagueIntro");

  using Lib::Ui::WindowSamples;
  WindowSamples["ChapterInfoWindow"] = [] { return 1; };
  WindowSamples["ChapterLockedWindow"] = [] { return 2; };
  WindowSamples["EpisodeWindow"] = [] { return std::string("league_1"); };
  WindowSamples["FinishLeagueRewardWindow"] = [] { return Ui::FinishChapterParams{}; };
  WindowSamples["LeagueIntroWindow"] = [] { return Ui::LeagueIntroParam{"2"}; };
}

}  // namespace App
