/*
 * Adds the friends windows' component classes to a world, each under its class name as a string.
 */
#include "friends/register.h"

#include "friends/account_recovery_window.h"
#include "friends/user_details_window.h"

namespace App {

void RegisterFriends(Engine::World& world) {
  using namespace Ui;
  Engine::ComponentClasses& classes = world.Classes;
  classes.Add<UserDetailsWindowController>("UserDetailsWindowController");
  classes.Add<AccountRecoveryWindowController>("AccountRecoveryWindowController");
}

}  // namespace App
