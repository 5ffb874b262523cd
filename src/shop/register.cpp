#include "shop/register.h"

namespace App {

void RegisterShop(Engine::World&) {}

}  // namespace App
