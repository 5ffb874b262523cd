/*
 * Fills the gem shelf in two stages. `Load` adds the card for the free gems at once, and
 * `OnIAPLoaded` adds the packs for which the store has returned a product. `ShopContentLoader`
 * requests those products after it has loaded or refreshed its panels. Both stages go through
 * `ShowGemPack`, which looks up cards in `items` by ID, so a repeated response updates the cards
 * instead of duplicating them. A tap either claims the free gems, possibly after an ad, or starts
 * a store purchase, whose callback refreshes other parts of the shop.
 */
#include "shop/shop_gems_controller.h"

#include <algorithm>

#include "data/user.h"
#include "inbox/message_windows.h"
#include "net/shop_actions.h"
#include "player/hud_helper.h"
#include "services/analytics_manager.h"
#include "shop/gem_packs_purchaser.h"
#include "shop/iap_controller.h"
#include "shop/shop_content_controller.h"
#include "shop/shop_helper.h"
#include "shop/store_button.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"

namespace App::Ui {

using Lib::Ui::Translate;

constexpr auto Free = "free";
static bool IsGemPack(const Db::StorePackage& package) {
  // "monthly" and "vip" are subscriptions, and `Load` already shows the free package. A displayed
  // package of type "gems" passes this filter, but one of type "vip" doesn't.
  static constexpr std::string_view otherTypes[] = {"monthly", "vip", Free};
  return package.DisplayedInShop && std::ranges::find(otherTypes, package.Type) == std::end(otherTypes);
}

void ShopGemsController::Load() {
  view = Get<ShopCategoryView>();
  view->ShowInfo(false);
  OnShopOpened();
  const Db::StorePackage* package = Context->IapController->GetStorePackageOfType(Free);
  if (package) ShowGemPack(GemPacksPurchaser::CreateGemShopItemData(*package, nullptr));
}

void ShopGemsController::Refresh() {
  OnShopOpened();
  for (const Ref<ShopCardController>& card : items) {
    // The paid cards are updated by `OnIAPLoaded`, because the loader requests the products again
    // right after refreshing its panels.
    if (card->Data.StoreType == Free) card->Refresh();
  }
}

void ShopGemsController::OnShopOpened() {
  ShowTitle();
  if (NetLoading) NetLoading->SetActive(true);
  AnalyticsManager::Instance().TrackExternal("open_gem_shop");
}

void ShopGemsController::ShowTitle() { view->SetTitle(Translate("STR_SHOP_NAME_GEMSHOP")); }

Ref<ShopCardController> ShopGemsController::ShowGemPack(const ShopItemData& data) {
  auto found = std::ranges::find(items, data.ID, [](const auto& card) { return card->Data.ID; });
  // Determine this before `emplace_back`, which changes `items.end()` and can invalidate `found`.
  bool isNew = found == items.end();
  Ref<ShopCardController> card =
      isNew ? items.emplace_back(ShopHelper::CreateCard(Shop->ShopCardRes, data.ID)) : *found;
  card->Init(data);
  // The button for the free gems keeps its name, because the tutorial uses that name to find it.
  if (data.StoreType != Free) card->View->BtnBuy->SetName("Btn_" + data.ID);
  // A reused card already has its click handler and its place on the shelf. With a second handler,
  // one tap would start two purchases.
  if (!isNew) return card;
  card->View->BtnBuy->Clicked.Add(this, [this, card] {
    ShopHelper::TrackShopItemClicked(*card);
    if (card->Data.StoreType == Free) ClaimFreeGems(*card);
    else Buy(card->Data.ID);
  });
  view->AddShopCard(*card);
  if (NetLoading) NetLoading->SetLastSibling();  // Keep the loading spinner after the last card.
  return card;
}

// Shows only the gem packs that the store sells.
void ShopGemsController::OnIAPLoaded() {
  const IapController& store = *Context->IapController;
  for (const Db::StorePackage& package : store.StorePackages()) {
    const Lib::Iap::IAPProduct* product = IsGemPack(package) ? store.GetProduct(package.ID) : nullptr;
    if (!product) continue;
    ShopCardView& card = *ShowGemPack(GemPacksPurchaser::CreateGemShopItemData(package, product))->View;
    card.ShowLocalizedPrice(true);
    // Uses `GetOrAdd` because the same card comes through here again after each refresh.
    card.BtnBuy->Owner()->GetOrAdd<StoreButton>()->SetProduct(package.ID, card.LblLocalizePrice);
  }
  // Also reached when the product request fails, so the spinner doesn't stay forever.
  if (NetLoading) NetLoading->SetActive(false);
}

void ShopGemsController::LanguageChanged(const std::string&) {
  // `view` is null until `Load` has run.
  if (!view) return;
  ShowTitle();
  const IapController& store = *Context->IapController;
  for (const Ref<ShopCardController>& card : items) {
    const Db::StorePackage* package = store.GetStorePackage(card->Data.ID);
    // Relies on `ShowGemPack` finding the existing card by its ID. A new card would grow `items`
    // and invalidate this loop.
    if (package) ShowGemPack(GemPacksPurchaser::CreateGemShopItemData(*package, store.GetProduct(package->ID)));
  }
}

void ShopGemsController::Destroyed() {
  for (const Ref<ShopCardController>& card : items) {
    if (card) card->Destroy();
  }
}

void ShopGemsController::Buy(const std::string& productId) {
  // Captures the shop instead of `this`, so that the callback doesn't depend on the shelf still
  // existing. If no package has the bought ID, the purchase is handled like gems.
  Context->IapController->Buy(productId, [shop = Shop](const std::string& bought) {
    if (!shop) return;
    constexpr bool refreshProducts = true;
    shop->ContentLoader.RefreshSpecialPacks(refreshProducts);
    const Db::StorePackage* package = shop->Context->IapController->GetStorePackage(bought);
    bool isSubscription = package && (package->Type == "monthly" || package->Type == "vip");
    if (isSubscription) shop->OnSubscriptionPurchase();
    else shop->OnGemsBought();
  });
}

void ShopGemsController::ClaimFreeGems(ShopCardController& card) {
  // The card stays on the shelf when its gems aren't available. A tap is then tracked but claims
  // nothing.
  if (!card.Data.IsFree) return;
  auto claim = IfAlive(this, [this, card = Ref(&card)] { SendFreeGemsAction(card); });
  if (AdHelper::CanShowShopRewardedVideo()) AdHelper::ShowRewardedVideo(Ads::AdPlaces::RV_ShopFreeGems, claim);
  else claim();
}

// Claims the free gems. Thanks the player and makes the gems fly without waiting for the server's response.
void ShopGemsController::SendFreeGemsAction(const Ref<ShopCardController>& card) {
  const Db::StorePackage* package = Context->IapController->GetStorePackageOfType(Free);
  // The window gets the sum as `Amount`: 20 gems with 5 bonus gems are shown as "x25".
  int gems = package->GemAmount + package->BonusGems;
  constexpr int particleStep = 0;  // Makes the fewest gems fly.
  // Comes before `OpenWindow`, because the window starts the gem counter itself if it isn't
  // running yet.
  HudHelper::EnableManualHcUpdate(gems, particleStep);
  ShopGemsThxData thanksData{.Card = std::make_shared<ShopItemData>(card->Data),
                             .Description = Translate("STR_CONFIRMATION_HC_SUBSCIPTION_BUY"),
                             .Title = Translate("STR_FREE"),
                             .Amount = gems};
  Context->WindowManager->OpenWindow(KvUiConfig::Window::ShopGemsThxWindow, thanksData);
  // The callbacks hold the card and the window manager instead of `this`, because the response can
  // arrive after the shelf is gone.
  auto onClaimed = [card] {
    if (card) card->Refresh();
    ShopHelper::OnFreeItemClaimed("FreeGemsCollected");
  };
  auto onOutdated = [card, windows = Context->WindowManager] {  // Called if the gems are no longer available.
    windows->CloseWindow(KvUiConfig::Window::ShopGemsThxWindow);
    if (card) card->Refresh();
  };
  Player().Actions->Shop->ClaimFreeGems("FreeHCBundle", IapController::PlatformId,
                                        {WithQuietInputLock(onClaimed), onOutdated});
}

}  // namespace App::Ui
