#include "battle/effects/register.h"

namespace App {

void RegisterBattleEffects(Engine::World&) {}

}  // namespace App
