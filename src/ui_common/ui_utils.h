#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "base/dictionary.h"
#include "engine/canvas/rectangle.h"
#include "engine/core/coroutine.h"
#include "engine/draw/texture.h"
#include "ui/resource_lists.h"

namespace Lib::Ui {
class WindowController;
}

namespace App::Ui {

// Functions for the lobby's frame. They do nothing if the frame doesn't exist yet.
namespace UiUtils {
void AcquireHud();  // Moves the HUD in front of the top window.
// Moves the HUD back to the lobby. If `toBaseLayer` is false, it stays in front of windows that are still open.
void ReleaseHud(bool toBaseLayer);
// Moves the HUD back in front of `window` whenever a window on top of it has closed.
void KeepHudAbove(Lib::Ui::WindowController& window);
void DisableCurrentMainFrame();  // Stops drawing the lobby's section. Call this when something covers it.
void EnableCurrentMainFrame();
}  // namespace UiUtils

namespace UiHelper {
using Photo = std::shared_ptr<const Engine::Sprite>;

Ref<const Engine::Sprite> GetUnitClassIcon(const Lib::Ui::ResourceLists& resources, std::string_view unitClass);
std::string GetUnitClassName(std::string_view unitClass);

// Returns the URL of a web page on the game's server, in the player's language. `page` is "privacy", "terms" or
// "invite".
std::string GetPageUrl(std::string_view page);

void FriendInvite();  // Lets the player share an invitation to the game, for example by e-mail.

int ShopFreeItemsReadyCount();  // Counts how many of the shop's four free items are ready.
inline bool IsShopFreeItemReady() { return ShopFreeItemsReadyCount() > 0; }

// Downloads a player's photo from their social network. Passes null to `onFinished` if there is none. A photo that is
// still in use isn't downloaded again.
Engine::Coroutine GetProfilePhoto(std::string url, std::function<void(Photo)> onFinished);

// Returns a summoner's default clothes: the sprite for each part.
Lib::DbDictionary<std::string, std::string> GetDefaultCustoms(std::string_view bodyId, bool enemy);

// Returns whether the rectangles overlap or touch.
bool IsRectVisibleInRect(const Engine::Rectangle& item, const Engine::Rectangle& container);
}  // namespace UiHelper

}  // namespace App::Ui
