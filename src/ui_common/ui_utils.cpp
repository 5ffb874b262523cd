/*
 * Moves the lobby's HUD between its frame and the layer of the windows, and provides small lookups
 * for icons, links, the shop, photos and clothes. The HUD functions share the frame found by
 * LobbyFrame and do nothing without it. AcquireHud and ReleaseHud set both the HUD's parent and
 * its sorting order, and KeepHudAbove calls AcquireHud again as windows close. The lookups keep no
 * state, except for GetProfilePhoto, which remembers the photos that are still in use.
 */
#include "ui_common/ui_utils.h"

#include <algorithm>
#include <cctype>
#include <map>

#include "data/globals.h"
#include "data/user.h"
#include "engine/draw/image_file.h"
#include "engine/system/device.h"
#include "engine/system/http.h"
#include "engine/system/settings.h"
#include "net/account_actions.h"
#include "net/session.h"
#include "res/resource_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/main_frame.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::MainFrameController;
using Lib::Ui::UiManager;

// Added to the top window's order: above a window with order 300, the HUD gets 400.
constexpr int WindowOrderOffset = 100;

// Returns null if there is no UI manager or no frame. A non-null result therefore also means that
// callers can use UiManager::Current() without checking it.
static Ref<MainFrameController> LobbyFrame() {
  Ref<UiManager> ui = UiManager::Current();
  return ui ? ui->GetController<MainFrameController>() : nullptr;
}

// Moves the HUD, which shows the player's coins and gems, out of the lobby and in front of the top window.
void UiUtils::AcquireHud() {
  Ref<MainFrameController> frame = LobbyFrame();
  if (!frame || !frame->Hud) return;
  int topOrder = UiManager::Current()->WindowManager.GetLastWindowCanvasOrder();
  if (topOrder < 1) return ReleaseHud(/*toBaseLayer*/ true);  // The window was closed in the meantime.
  // Makes the HUD a sibling of the frame instead of its child. ReleaseHud reverses this.
  frame->Hud->Owner()->SetParent(frame->Owner()->Parent());
  frame->Hud->SetSortingOrder(topOrder + WindowOrderOffset);
}

// The handler keeps a plain reference, so it must not run after the window has been destroyed.
void UiUtils::KeepHudAbove(Lib::Ui::WindowController& window) {
  UiManager::Current()->EventDispatcher.Any.Add(&window, [&window](const Lib::Ui::Evt::Event& event) {
    // Events of all windows arrive here, not just those of `window`.
    if (event.Type != Lib::Ui::Evt::Types::WindowCloseFinisihed) return;
    bool isVisible = window.Get<Engine::Canvas>()->IsEnabled();
    // If two windows cover this one, closing the first changes nothing. The HUD only moves once
    // the second has closed too.
    bool isOnTop = UiManager::Current()->WindowManager.GetActualWindow().Get() == &window;
    if (isVisible && isOnTop) AcquireHud();
  });
}

void UiUtils::ReleaseHud(bool toBaseLayer) {
  Ref<MainFrameController> frame = LobbyFrame();
  if (!frame || !frame->Hud) return;
  // The parent is restored in both cases; `toBaseLayer` only affects the sorting order. With a top
  // window of order 200, false gives 300 and true gives -1.
  frame->Hud->Owner()->SetParent(frame->Owner());
  int topOrder = UiManager::Current()->WindowManager.GetLastWindowCanvasOrder();
  constexpr int usualOrder = -1;  // Just above the lobby's section, below all windows.
  bool isBelowWindows = toBaseLayer || topOrder < 1;
  frame->Hud->SetSortingOrder(isBelowWindows ? usualOrder : topOrder + WindowOrderOffset);
}

void UiUtils::DisableCurrentMainFrame() {
  if (Ref<MainFrameController> frame = LobbyFrame()) frame->ShowMiddleContent(false);
}
void UiUtils::EnableCurrentMainFrame() {
  if (Ref<MainFrameController> frame = LobbyFrame()) frame->ShowMiddleContent(true);
}

// Finds the icon by the end of its path, so "archer" matches a path ending in "icon_archer". The
// first match wins. Returns null if the list is missing, the class is empty or nothing matches.
Ref<const Engine::Sprite> UiHelper::GetUnitClassIcon(const Lib::Ui::ResourceLists& resources,
                                                     std::string_view unitClass) {
  const auto* icons = resources.GetList("unit_classes");
  if (!icons || unitClass.empty()) return nullptr;
  std::string pathEnding = "icon_" + std::string(unitClass);
  auto match = std::ranges::find_if(*icons, [&](const auto& icon) { return icon && icon->Path.ends_with(pathEnding); });
  return match == icons->end() ? nullptr : *match;
}

std::string UiHelper::GetUnitClassName(std::string_view unitClass) {
  std::string key = "STR_";
  // The cast is needed because toupper is undefined for negative values, which a plain char can
  // have.
  for (char c : unitClass) key += char(std::toupper(uint8_t(c)));
  return Lib::Ui::Translate(key);
}

// The result already contains a "?", so callers have to append further parameters with "&", as
// FriendInvite does.
std::string UiHelper::GetPageUrl(std::string_view page) {
  const Lib::Ui::UiContext& context = Game();
  return context.Session->Services.ServerController.Url + "/" + std::string(page) +
         "?lang=" + context.DataSaver->GetString(KvUiConfig::DataKey::Locale);
}

void UiHelper::FriendInvite() {
  std::string link = GetPageUrl("invite") + "&from=" + Player().Profile.Id;
  Engine::Device.Share(Lib::Ui::Translate("STR_SOCIAL_MESSAGE_SUBJECT"),
                       Lib::Ui::Translate("STR_SOCIAL_MESSAGE_SHARE", {{"link", link}}));
  // The outcome of sharing isn't checked, so this also runs if the player cancels.
  Player().Actions->Accounts->FriendInvite({});
}

// An item is ready if the profile has no timed lock of that name. The lock's mere presence counts,
// not its remaining time. With a lock for "FreeChest" alone, the result is 3.
int UiHelper::ShopFreeItemsReadyCount() {
  const auto& locks = Player().Profile.TimedLocks;
  int readyCount = 0;
  for (std::string_view item : {"FreeChest", "FreeSCBundle", "FreeHCBundle", "FreeCardOffer"}) {
    bool isLocked = std::ranges::find(locks, item, &Usr::Data::TimedUserEffect::EffectType) != locks.end();
    if (!isLocked) readyCount++;
  }
  return readyCount;
}

// Takes the URL by value, because the coroutine can outlive the caller's string. For an empty URL
// or a photo that is still loaded, `onFinished` is called without any waiting.
Engine::Coroutine UiHelper::GetProfilePhoto(std::string url, std::function<void(Photo)> onFinished) {
  constexpr int minSize = 50;  // Smaller images are placeholders for a missing photo.
  // Weak pointers let a photo be released when its last user drops it. The next call then
  // downloads it again.
  static std::map<std::string, std::weak_ptr<const Engine::Sprite>> loadedPhotos;
  Photo photo = loadedPhotos[url].lock();
  if (!photo && !url.empty()) {
    auto request = Lib::Res::ResourceManager::Current()->Http->Start({.Url = url, .IsIdempotent = true});
    co_await Engine::Until([&request] { return request->IsDone; });
    try {
      auto image = std::make_shared<Engine::ImageFile>(request->Body, url);
      // Both sides have to be large enough: 50 x 50 is accepted, 200 x 49 is not.
      if (image->Width >= minSize && image->Height >= minSize)
        photo = Engine::ImageFile::MakeSprite("ProfilePhoto", image, /*pivot*/ {0, 0});
    } catch (const Error&) {  // No response, or not an image.
    }
    // After a failure this stores an empty pointer, so a later call tries again.
    loadedPhotos[url] = photo;
  }
  if (onFinished) onFinished(photo);
}

// `enemy` only makes a difference for the male body. An unknown body gets an empty dictionary.
Lib::DbDictionary<std::string, std::string> UiHelper::GetDefaultCustoms(std::string_view bodyId, bool enemy) {
  std::vector<std::pair<std::string_view, std::string>> parts;
  bool isMale = bodyId == Db::Globals::SummonerMale;
  if (bodyId == Db::Globals::SummonerFemale) {
    parts = {{"f_hair", "f_player_hair"}, {"f_tshirt", "f_player_tshirt"}, {"f_skirt", "f_player_skirt"}};
  } else if (isMale && enemy) {
    parts = {{"tshirt", "enemy_tshirt"}, {"shorts", "green_shorts"}, {"hair", "enemy_hair"}, {"beard", "enemy_beard"}};
  } else if (isMale) {
    parts = {{"tshirt", "blue_tshirt"}, {"shorts", "green_shorts"}, {"hair", "player_hair"}};
  }
  Lib::DbDictionary<std::string, std::string> customs;
  for (const auto& [part, sprite] : parts) customs.Set(part, sprite);
  return customs;
}

// Compares just two opposite corners, which is only exact for rectangles that aren't rotated.
// Because of >= and <=, an item from x = 0 to 10 still counts as visible in a container from 10 to
// 20.
bool UiHelper::IsRectVisibleInRect(const Engine::Rectangle& item, const Engine::Rectangle& container) {
  auto itemCorners = item.Corners(), containerCorners = container.Corners();
  // The lower left and upper right corners.
  auto itemMin = itemCorners[0], itemMax = itemCorners[2];
  auto containerMin = containerCorners[0], containerMax = containerCorners[2];
  bool overlapsHorizontally = itemMax.x >= containerMin.x && itemMin.x <= containerMax.x;
  bool overlapsVertically = itemMax.y >= containerMin.y && itemMin.y <= containerMax.y;
  return overlapsHorizontally && overlapsVertically;
}

}  // namespace App::Ui
