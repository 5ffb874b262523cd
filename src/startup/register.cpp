/*
 * Fills a world's component registry with the game's classes. RegisterGame calls the registration
 * function of each module and then adds the startup classes directly, along with a few from
 * elsewhere.
 */
#include "startup/register.h"

#include "arena/register.h"
#include "battle/effects/register.h"
#include "battle/hud/register.h"
#include "battle/screens/register.h"
#include "battle/view/register.h"
#include "cards/register.h"
#include "clans/register.h"
#include "events/register.h"
#include "figure/register.h"
#include "framework/hints.h"
#include "framework/register.h"
#include "inbox/register.h"
#include "map/register.h"
#include "menu/register.h"
#include "motion/register.h"
#include "player/register.h"
#include "progress/register.h"
#include "quests/register.h"
#include "res/register.h"
#include "rewards/register.h"
#include "services/register.h"
#include "shop/register.h"
#include "social/register.h"
#include "startup/boot_loading_progress.h"
#include "startup/consent_window.h"
#include "startup/download_assets_scene.h"
#include "startup/intro.h"
#include "startup/performance_condition.h"
#include "startup/restart.h"
#include "startup/root.h"
#include "tutorial/register.h"
#include "ui/level_loading_visual.h"
#include "ui/register.h"
#include "ui_common/register.h"

namespace App {

void RegisterGame(Engine::World& world) {
  // A reference, so the additions at the end go into the world's own registry.
  Engine::ComponentRegistry& classes = world.Classes;
  Kelvar::RegisterFramework(world);
  Lib::Res::RegisterResources(world);
  Lib::Ui::RegisterUi(world);
  Ui::RegisterUiCommon(world);
  Ui::RegisterInbox(world);
  RegisterMotion(world);
  RegisterServices(world);
  RegisterProgress(world);
  RegisterFigure(world);
  RegisterPlayer(world);
  RegisterCards(world);
  RegisterRewards(world);
  RegisterSocial(world);
  RegisterBattleView(world);
  RegisterBattleEffects(world);
  RegisterBattleHud(world);
  RegisterBattleScreens(world);
  RegisterShop(world);
  RegisterQuests(world);
  RegisterClans(world);
  RegisterArena(world);
  RegisterEvents(world);
  RegisterMap(world);
  RegisterMenu(world);
  RegisterTutorial(world);

  // Hints and LevelLoadingVisual come from the framework and ui directories but are added here,
  // not by the functions above. A new component class in the startup directory that scenes or
  // templates use belongs in one of these two lists. LeakDetector isn't in them because it's no
  // component: Root creates it directly.
  classes.Add<Root, Intro, IntroStoryBoard, Hints, Ui::LevelLoadingVisual, BootLoadingProgress, Restart>();
  // The consent window needs both of its classes here, the view with the buttons and the
  // controller.
  classes.Add<DownloadAssetsScene, Vis::PerformanceCondition, Ui::GDPRController, Ui::GDPRView, Ui::ConnectToFbPanel>();
}

}  // namespace App
