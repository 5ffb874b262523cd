#include "quests/register.h"

namespace App {

void RegisterQuests(Engine::World&) {}

}  // namespace App
