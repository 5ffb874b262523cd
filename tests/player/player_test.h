/*
 * Builds the lobby on top of the UI fixture, so that a test starts with a working HUD. The
 * component types are registered first, then the database and profile are filled, and the UI
 * context gets its user and factory before the main frame is shown. The HUD is looked up last,
 * since it has to exist by then.
 */
#pragma once

#include "../ui_common/ui_common_test.h"
#include "data/globals.h"
#include "data/user.h"
#include "figure/register.h"
#include "motion/register.h"
#include "player/hud_helper.h"
#include "player/register.h"
#include "res/async_resource_factory.h"

// The lobby with its HUD, and a player at level 1.
struct PlayerTest : UiCommonTest {
  PlayerTest() {
    App::RegisterMotion(world);
    App::RegisterFigure(world);
    App::RegisterPlayer(world);
    database.UserLevels = {{.XPNeeded = 100, .SC = 10, .Health = 900},
                           {.XPNeeded = 150, .SC = 50, .HC = 3, .Health = 1000},
                           {.XPNeeded = 220, .SC = 100, .HC = 4, .Health = 1100},
                           {.XPNeeded = 300, .SC = 150, .HC = 5, .Health = 1250},
                           {.XPNeeded = 400, .SC = 200, .HC = 10, .Health = 1420}};
    Lib::DbDictionary<std::string, std::string> settings;
    // This matches the five rows of UserLevels, where the first row is level 1.
    settings.Set("SummonerMaxLevel", "5");
    database.SetGlobals(App::Db::Globals(settings));
    profile.Level = 1;
    profile.CurrentXp = 80;
    profile.SoftCurrency = 1000;
    ui->Context.User = &user;
    ui->Context.AsyncFactory = Engine::Object::New("Factory")->Add<App::AsyncResourceFactory>();
    ui->DoPostInit();
    ui->ShowMainFrame("Landing");
    Frames(2);
    hud = App::Ui::HudHelper::GetHud();
  }
  std::string Coins() { return hud->LblSoftCurrency->Text(); }

  // The order matters: user is constructed from profile and database, so both have to be declared
  // before it.
  App::Db::Data database;
  App::Usr::Data::UserProfile profile;
  App::Usr::User user{profile, database};
  Ref<App::Ui::MainHudController> hud;
};
