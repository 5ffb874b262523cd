#include "kit/register.h"

#include "kit/closes_window.h"
#include "kit/rarity_colors.h"

namespace App::Ui {

void RegisterKit(Engine::World& world) {
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<ClosesWindow>("ClosesWindow");
  classes.Add<RarityColors>("RarityColors");
}

}  // namespace App::Ui
