/*
 * Shows one special pack as a poster and removes it when its time is up or its message leaves the
 * inbox. Show stores the pack, and CreateOffer requests its template, which arrives later through
 * a callback. InitPackViewData fills the template, and OnIAPLoaded adds the store's price, in
 * whichever order the two arrive. Until then, `content` is null or `localizedPrice` is empty.
 */
#include "shop/shop_pack_controller.h"

#include <algorithm>

#include "data/user.h"
#include "inbox/inbox_controller.h"
#include "inbox/message_windows.h"
#include "res/async_resource_factory.h"
#include "shop/iap_controller.h"
#include "shop/shop_content_controller.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/time_utils.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

void ShopPackController::Created() {
  Lib::Ui::UiManager::Current()->OnTimerTick.Add<&ShopPackController::OnTimeTick>(this);
  BtnWhole->Clicked.Add<&ShopPackController::OnPackClick>(this);
  if (BtnInfo) BtnInfo->Clicked.Add(this, [] { UiMessageBox::OpenChestsDropChances(); });
}

// Runs however the poster is removed, so the other methods only have to destroy the owner.
void ShopPackController::Destroyed() {
  if (Shop) Shop->ContentLoader.RemovedPackCategory(*this);
}

void ShopPackController::Show(ShopContentLoader::Pack offer) {
  Owner()->Name = "PackCategory_" + offer->PrefabName;
  // Showing the same pack again only replaces the stored message and updates the timer. Its
  // template isn't requested again.
  bool isNew = !pack || pack->Id != offer->Id;
  pack = std::move(offer);
  if (isNew) {
    // Otherwise the new pack could appear with the price of the previous one.
    localizedPrice.clear();
    BtnWhole->SetName(pack->PrefabName + "_Pack");
    if (BtnInfo) BtnInfo->SetName(pack->PrefabName + "_ChestInfo");
    if (BtnInfo) BtnInfo->Owner()->SetActive(UiMessageBox::HasChestsDropChances());
    LanguageChanged("");  // Shows the title.
    CreateOffer();
  }
  bool hasEnd = pack->LastsUntil != -1;
  LblTimer->Owner()->Parent()->SetActive(hasEnd);
  // Shows the time without waiting for the next tick. This can destroy the owner, so it comes
  // last.
  OnTimeTick();
}

void ShopPackController::LanguageChanged(const std::string&) {
  if (!pack) return;
  if (LblTitle) LblTitle->SetText(Lib::Ui::Translate(pack->LocalizedName));
  InitPackViewData();
}

void ShopPackController::CreateOffer() {
  if (content) content->Destroy();
  content = nullptr;
  if (NetLoadingGo) NetLoadingGo->SetActive(true);
  auto showOffer = [self = Ref(this), offer = pack](const Ref<Engine::Object>& object) {
    // If the poster is gone or no longer holds this offer, nothing else would take the loaded
    // object, so it is destroyed here.
    if (!self || self->pack != offer) {
      if (object) object->Destroy();
      return;
    }
    if (!object) return self->Owner()->Destroy();  // The offer can't be shown. Remove its pack from the shop.
    self->content = object;
    object->SetParent(self->ContentParent, Engine::KeepTransform::Local);
    object->Get<Engine::Rectangle>()->Fill();
    self->InitPackViewData();
  };
  Context->AsyncFactory->GetShopOffer(pack->PrefabName, showOffer);
}

// Does nothing until the template has arrived. CreateOffer's callback then calls it again, with
// any price received in the meantime.
void ShopPackController::InitPackViewData() {
  Ref<ShopPackViewData> view = content ? content->Get<ShopPackViewData>() : nullptr;
  if (!view) return;
  auto onLoaded = [this] {
    if (NetLoadingGo) NetLoadingGo->SetActive(false);
  };
  auto onFailed = [this] { Owner()->Destroy(); };  // Without its banner, the pack can't be shown.
  constexpr bool showPrice = true;
  view->Init(*pack, localizedPrice, onLoaded, onFailed, showPrice);
}

void ShopPackController::OnIAPLoaded() {
  if (!pack || !pack->IsIAP()) return;
  // Keeps the price even if there is no template yet, so that InitPackViewData can pass it on
  // later.
  if (const auto* product = Context->IapController->GetProduct(*pack)) localizedPrice = product->LocalizedPrice;
  Ref<ShopPackViewData> view = content ? content->Get<ShopPackViewData>() : nullptr;
  // An empty price would hide the price panel.
  if (view && !localizedPrice.empty()) view->SetLocalizedPrice(localizedPrice);
}

void ShopPackController::OnTimeTick() {
  if (!pack) return;
  // The pack is no longer in the inbox, for example because the store reported its purchase late.
  if (!Player().Profile.Inbox.Messages.contains(pack->Id)) return Owner()->Destroy();
  if (pack->LastsUntil == -1) return;  // The offer never ends.
  // LastsUntil is in milliseconds, the clock in seconds. With 90500 and a clock of 60, 90 - 60 =
  // 30 seconds are left.
  int64_t secondsLeft = pack->LastsUntil / 1000 - TimeUtils::UnixTimeNow();
  LblTimer->SetText(TimeUtils::FormatTime(float(std::max<int64_t>(secondsLeft, 0))));
  if (secondsLeft <= 0) Owner()->Destroy();
}

void ShopPackController::OnPackClick() {
  // Captures the inbox and the ID instead of `this`, because the poster can disappear while the
  // window is open.
  auto markAsSeen = [inbox = Context->InboxController, id = pack->Id] { inbox->SaveMessageId(id); };
  SpecialDealParams params{
      .OfferMessage = pack, .OnRefuse = markAsSeen, .Location = SpecialDealParams::DisplayLocations::Shop};
  params.OnBought = [markAsSeen, shop = Shop] {
    markAsSeen();
    constexpr bool refreshProducts = true;
    if (shop) shop->ContentLoader.RefreshSpecialPacks(refreshProducts);
  };
  // Only packs sold for real money have a store product. If it isn't known yet, IapProduct keeps
  // its initial value.
  if (const auto* product = pack->IsIAP() ? Context->IapController->GetProduct(*pack) : nullptr)
    params.IapProduct = *product;
  Context->WindowManager->OpenWindow(KvUiConfig::Window::ShopSpecialDealWindow, params);
}

}  // namespace App::Ui
