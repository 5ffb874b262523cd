#include "clans/register.h"

namespace App {

void RegisterClans(Engine::World&) {}

}  // namespace App
