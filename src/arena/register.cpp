#include "arena/register.h"

namespace App {

void RegisterArena(Engine::World&) {}

}  // namespace App
