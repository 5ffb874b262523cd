#include "motion/register.h"

namespace App {

void RegisterMotion(Engine::World&) {}

}  // namespace App
