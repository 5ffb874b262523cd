#pragma once

#include "ui/ui_context.h"

namespace App {

// Returns the services shared by all screens, for code that has no Controller::Context. Throws if the UI manager
// doesn't exist yet.
Lib::Ui::UiContext& Game();

// Returns the player. Throws if the player isn't signed in yet. Check Game().User first if that can happen.
Usr::User& Player();

}  // namespace App
