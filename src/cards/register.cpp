#include "cards/register.h"

namespace App {

void RegisterCards(Engine::World&) {}

}  // namespace App
