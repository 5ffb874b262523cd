#include "services/register.h"

namespace App {

void RegisterServices(Engine::World&) {}

}  // namespace App
