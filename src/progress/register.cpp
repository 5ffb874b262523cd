#include "progress/register.h"

namespace App {

void RegisterProgress(Engine::World&) {}

}  // namespace App
