/*
 * Adds the component classes of the player windows, icons and the summoner stage to a world's
 * class registry, and stores one sample parameter under a window's name.
 */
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

// The sample has to return SummonerLvlUpParams, because the window's Init casts its parameter to
// exactly that type. With FromLevel 5, a player at level 8 sees the gains of levels 6, 7 and 8.
// OpenAfter keeps its default, so closing the sample window loads no scene.
void RegisterPlayer(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<Ui::BoosterEventNotification, Ui::MainHudController, Ui::ChooseAvatarController>();
  classes.Add<Ui::PlayerNameWindowController, Ui::CustomSummonerIcon, Ui::CustomisationController>();
  classes.Add<Ui::UiPlayerIconController, Ui::UiEnemyIconController, Ui::UiCustomIconController>();
  classes.Add<Ui::ProfileController, Ui::SummonerCustomItemCntr, Ui::SummonerLevelUpController, Ui::SummonerStage>();

  // Sample parameters that allow tools to open this window on its own.
  Lib::Ui::WindowSamples["NewSummonerLevelUpWindow"] = [] { return Ui::SummonerLvlUpParams{.FromLevel = 5}; };
}

}  // namespace App
