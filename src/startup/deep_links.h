#pragma once

#include <string>

#include "services/deep_linker.h"

namespace Lib::Ui {
struct UiContext;
}

// The links that the game knows, such as "vyx://openshop?category=gems", and those of the social network that lead to
// them.
namespace App::DeepLink {

void CreateCommands(AppDeepLinker& deepLinker, const Lib::Ui::UiContext& context);

void ResolveFacebookApplink(const AppDeepLinker& deepLinker, const std::string& link);  // It has opened the game.
// It has made the player install the game.
void ResolveFacebookDeferredApplink(const AppDeepLinker& deepLinker, const std::string& link);

}  // namespace App::DeepLink
