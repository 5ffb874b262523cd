#include "events/register.h"

namespace App {

void RegisterEvents(Engine::World&) {}

}  // namespace App
