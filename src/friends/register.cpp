#include "friends/register.h"

namespace App {

void RegisterFriends(Engine::World&) {}

}  // namespace App
