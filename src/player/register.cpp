#include "player/register.h"

#include "player/main_hud_controller.h"

namespace App {

void RegisterPlayer(Engine::World& world) {
  world.Classes.Add<Ui::MainHudController>("MainHudController");
}

}  // namespace App
