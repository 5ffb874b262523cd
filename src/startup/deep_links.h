#pragma once

#include <string>

#include "services/deep_linker.h"

namespace Lib::Ui {
struct UiContext;
}

// Deep links that the game can open, such as "vyx://openshop?category=gems", and links from the social network that
// contain them.
namespace App::DeepLink {

void CreateCommands(AppDeepLinker& deepLinker, const Lib::Ui::UiContext& context);

// Follows the link on the social network that the player opened the game with.
void ResolveFacebookApplink(const AppDeepLinker& deepLinker, const std::string& link);
// Follows the link on the social network that led the player to install the game.
void ResolveFacebookDeferredApplink(const AppDeepLinker& deepLinker, const std::string& link);

}  // namespace App::DeepLink
