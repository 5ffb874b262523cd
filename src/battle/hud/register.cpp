#include "battle/hud/register.h"

#include "battle/hud/bare_hud.h"

namespace App {

void RegisterBattleHud(Engine::World& world) { world.Classes.Add<Vis::BareHud>("BareHud"); }

}  // namespace App
