/*
 * Registers the menu's component classes with the world, and fills a table of functions that make
 * sample window parameters.
 */
#include "menu/register.h"

#include "data/user.h"
#include "menu/consent_windows.h"
#include "menu/landing_controller.h"
#include "menu/options_controller.h"
#include "menu/promo_code_window.h"
#include "menu/promo_reward_window.h"
#include "menu/pve_content_landing.h"
#include "ui/game.h"
#include "ui/window_samples.h"

namespace App {

void RegisterMenu(Engine::World& world) {
  Engine::ComponentRegistry& classes = world.Classes;
  classes.Add<Ui::LandingController, Ui::LandingLeagueItem, Ui::LandingArenaItem, Ui::LandingEventItem>();
  classes.Add<Ui::PveContentLandingController, Ui::OptionsController, Ui::PromoCodeWindowController>();
  classes.Add<Ui::ConsentSettingsController, Ui::EulaController, Ui::PushNotifWindowController>();
  classes.Add<Ui::EmailSupportController, Ui::PromoRewardController>();

  // Sample parameters that let tools open each window on its own.
  Lib::Ui::WindowSamples["EulaWindow"] = [] { return std::string("Terms.html"); };
  Lib::Ui::WindowSamples["PromoRewardWindow"] = [] {
    Db::Reward reward{.Soft = 1200, .Experience = 30};
    // Runs only when a tool asks for the sample, not during registration. The player must own at
    // least one unit by then, because the first entry of the map is read without a check.
    reward.Units.Set(Player().Data.Units.begin()->first, 3);
    return Ui::PromoRewardData{std::move(reward), "STR_INBOX_WELCOME", {}};
  };
}

}  // namespace App
