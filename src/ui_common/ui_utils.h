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

// What many screens do with the lobby's frame. Outside of the lobby they do nothing.
namespace UiUtils {
void AcquireHud();                  // Lifts what the player owns above the top window...
void ReleaseHud(bool toBaseLayer);  // ... and puts it back, or above the windows that are still open.
void KeepHudAbove(Lib::Ui::WindowController& window);  // Also when another one over it has closed.
void DisableCurrentMainFrame();                        // The section isn't drawn while something covers it.
void EnableCurrentMainFrame();
}  // namespace UiUtils

namespace UiHelper {
using Photo = std::shared_ptr<const Engine::Sprite>;

Ref<const Engine::Sprite> GetUnitClassIcon(const Lib::Ui::ResourceLists& resources, std::string_view unitClass);
std::string GetUnitClassName(std::string_view unitClass);

// Of the game's website, in the player's language: "privacy", "terms" or "invite".
std::string GetPageUrl(std::string_view page);

void FriendInvite();  // Shares an invitation to play, in whatever way this device shares things.

int ShopFreeItemsReadyCount();  // Of the four things that the shop gives away now and then.
inline bool IsShopFreeItemReady() { return ShopFreeItemsReadyCount() > 0; }

// A player's picture from their social network; none when there is none worth showing. It is loaded down once for all
// who show it.
Engine::Coroutine GetProfilePhoto(std::string url, std::function<void(Photo)> onFinished);

// What a summoner wears who has never changed: the sprite of each part.
Lib::DbDictionary<std::string, std::string> GetDefaultCustoms(std::string_view bodyId, bool enemy);

bool IsRectVisibleInRect(const Engine::Rectangle& item, const Engine::Rectangle& container);  // Touching counts.
}  // namespace UiHelper

}  // namespace App::Ui
