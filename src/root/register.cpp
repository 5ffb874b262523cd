/*
 * Fills the world's component registry for the whole game. RegisterGame first calls the
 * registration functions for sound, framework, resources, UI, kit and inbox, then adds the classes
 * for the root, loading, menus, map and consent itself. Each class added here gets a text name
 * next to its C++ type.
 */
#include "root/register.h"

#include "engine/sound/register.h"
#include "figure/figure.h"
#include "framework/hints.h"
#include "framework/register.h"
#include "inbox/register.h"
#include "kit/register.h"
#include "map/map_scene_controller.h"
#include "map/world_map.h"
#include "menu/landing_controller.h"
#include "menu/main_hud_controller.h"
#include "menu/promo_reward_window.h"
#include "res/register.h"
#include "root/boot_loading_progress.h"
#include "root/consent_window.h"
#include "root/download_assets_scene.h"
#include "root/restart.h"
#include "root/root.h"
#include "ui/level_loading_visual.h"
#include "ui/register.h"

namespace App {

void RegisterGame(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Vis::Figure>("Figure");
  Engine::RegisterSound(world);
  Kelvar::RegisterFramework(world);
  Lib::Res::RegisterResources(world);
  Lib::Ui::RegisterUi(world);
  Ui::RegisterKit(world);
  Ui::RegisterInbox(world);

  // The text is independent of the type, so renaming a class in C++ doesn't change its registered
  // name. Namespaces are left out: Map::WorldMap is "WorldMap", and a class of the same name from
  // another namespace would ask for the same text.
  classes.Add<Root>("Root");
  classes.Add<Hints>("Hints");
  classes.Add<Ui::LevelLoadingVisual>("LevelLoadingVisual");
  classes.Add<BootLoadingProgress>("BootLoadingProgress");
  classes.Add<Restart>("Restart");
  classes.Add<DownloadAssetsScene>("DownloadAssetsScene");
  classes.Add<Ui::MainHudController>("MainHudController");
  classes.Add<Ui::LandingController>("LandingController");
  classes.Add<Ui::PromoRewardController>("PromoRewardController");
  classes.Add<Map::WorldMap>("WorldMap");
  classes.Add<Map::MapSceneController>("MapSceneController");
  classes.Add<Ui::GDPRController>("GDPRController");
  classes.Add<Ui::GDPRView>("GDPRView");
}

}  // namespace App
