#pragma once

#include "ui/ui_context.h"

namespace App {

// Returns the services that all screens share, for code that has no Controller::Context. Fails before the UI manager
// exists.
Lib::Ui::UiContext& Game();

// Returns the player. Fails before the player is signed in: if that can happen, check Game().User first.
Usr::User& Player();

}  // namespace App
