#include "ui/game.h"

#include "data/user.h"
#include "ui/ui_manager.h"

Lib::Ui::UiContext& App::Game() { return Lib::Ui::UiManager::Current()->Context; }

App::Usr::User& App::Player() { return *Game().User; }
