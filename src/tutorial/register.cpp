#include "tutorial/register.h"

namespace App {

void RegisterTutorial(Engine::World&) {}

}  // namespace App
