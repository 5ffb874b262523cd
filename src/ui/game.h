#pragma once

#include "ui/ui_context.h"

namespace App {

// What all screens share, for who has no window's Context at hand. None of it is there before the game has begun.
Lib::Ui::UiContext& Game();

// Who plays. Nobody does before they are signed in: ask Game().User then.
Usr::User& Player();

}  // namespace App
