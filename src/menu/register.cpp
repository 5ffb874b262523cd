#include "menu/register.h"

#include "menu/landing_controller.h"
#include "menu/promo_reward_window.h"

namespace App {

void RegisterMenu(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<Ui::LandingController>("LandingController");
  classes.Add<Ui::PromoRewardController>("PromoRewardController");
}

}  // namespace App
