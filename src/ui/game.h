#pragma once

#include "ui/ui_context.h"

namespace App {

// The services that all screens share, for code that has no window's Context. Fails before the UI manager exists.
Lib::Ui::UiContext& Game();

// The player. Fails before the player is signed in: if that can happen, check Game().User first.
Usr::User& Player();

}  // namespace App
