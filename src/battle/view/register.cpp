#include "battle/view/register.h"

namespace App {

void RegisterBattleView(Engine::World&) {}

}  // namespace App
