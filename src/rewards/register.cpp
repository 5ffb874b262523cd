#include "rewards/register.h"

namespace App {

void RegisterRewards(Engine::World&) {}

}  // namespace App
