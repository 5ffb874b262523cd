#include "battle/screens/register.h"

namespace App {

void RegisterBattleScreens(Engine::World&) {}

}  // namespace App
