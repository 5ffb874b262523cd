#include "battle/hud/register.h"

namespace App {

void RegisterBattleHud(Engine::World&) {}

}  // namespace App
