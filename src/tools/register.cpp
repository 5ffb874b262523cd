#include "tools/register.h"

namespace App {

void RegisterTools(Engine::World&) {}

void StartTools(Engine::World&) {}

}  // namespace App
