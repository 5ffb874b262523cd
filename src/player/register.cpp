#include "player/register.h"

#include "player/booster_notification.h"
#include "player/choose_avatar_window.h"
#include "player/custom_summoner_icon.h"
#include "player/customisation_window.h"
#include "player/main_hud_controller.h"
#include "player/player_icon.h"
#include "player/player_name_window.h"
#include "player/profile_window.h"
#include "player/summoner_custom_item.h"
#include "player/summoner_level_up.h"
#include "player/summoner_stage.h"
#include "ui/window_samples.h"

namespace App {

void RegisterPlayer(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Ui::BoosterEventNotification>("BoosterEventNotification");
  classes.Add<Ui::MainHudController>("MainHudController");
  classes.Add<Ui::ChooseAvatarController>("ChooseAvatarController");
  classes.Add<Ui::PlayerNameWindowController>("PlayerNameWindowController");
  classes.Add<Ui::CustomSummonerIcon>("CustomSummonerIcon");
  classes.Add<Ui::CustomisationController>("CustomisationController");
  classes.Add<Ui::UiPlayerIconController>("UiPlayerIconController");
  classes.Add<Ui::UiEnemyIconController>("UiEnemyIconController");
  classes.Add<Ui::UiCustomIconController>("UiCustomIconController");
  classes.Add<Ui::ProfileController>("ProfileController");
  classes.Add<Ui::SummonerCustomItemCntr>("SummonerCustomItemCntr");
  classes.Add<Ui::SummonerLevelUpController>("SummonerLevelUpController");
  classes.Add<Ui::SummonerStage>("SummonerStage");

  Lib::Ui::WindowSamples["NewSummonerLevelUpWindow"] = [] { return Ui::SummonerLvlUpParams{.FromLevel = 5}; };
}

}  // namespace App
