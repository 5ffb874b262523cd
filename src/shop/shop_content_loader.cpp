#include "shop/shop_content_loader.h"

#include <algorithm>

#include "data/user.h"
#include "res/resource_manager.h"
#include "shop/iap_controller.h"
#include "shop/shop_content_controller.h"
#include "shop/shop_pack_controller.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Usr::Data::ShopOfferMessage;

template <class Panel>
static Ref<Panel> CreatePanel(const Ref<Engine::Object>& panelTemplate, ShopContentController& shop) {
  Ref<Engine::Object> object =
      Lib::Res::ResourceManager::Current()->Instantiate(panelTemplate, /*useObjectPool*/ false);
  Ref<Panel> panel = object->Get<Panel>();
  panel->InjectUiContext(shop.Context);
  panel->Shop = &shop;
  return panel;
}

void ShopContentLoader::Load() {
  ShowSpecialPacks();
  for (const Ref<Engine::Object>& category : shop.Categories) {
    Ref<ShopPanel> panel = panels.emplace_back(CreatePanel<ShopPanel>(category, shop));
    panel->Owner()->Name = category->Name;
    constexpr bool asFirstSibling = false;
    shop.ShopView()->AddCategory(*panel, asFirstSibling);
    panel->Load();
  }
  RequestProducts();
}

void ShopContentLoader::Refresh() {
  ShowSpecialPacks();
  for (const Ref<ShopPanel>& panel : panels) panel->Refresh();
  RequestProducts();
}

void ShopContentLoader::RefreshSpecialPacks(bool refreshIapProducts) {
  ShowSpecialPacks();
  if (refreshIapProducts) RequestProducts();
}

void ShopContentLoader::OnSubscriptionPurchase() {
  for (const Ref<ShopPanel>& panel : panels) panel->OnSubscriptionPurchase();
}

void ShopContentLoader::RequestProducts() {
  auto onResponse = [shop = Ref(&shop)](const auto&...) {
    if (!shop) return;
    ShopContentLoader& loader = shop->ContentLoader;
    for (const Ref<ShopPanel>& panel : loader.panels) panel->OnIAPLoaded();
    for (const Ref<ShopPackController>& pack : loader.specialPacks) pack->OnIAPLoaded();
    if (shop->SubscriptionCntr) shop->SubscriptionCntr->OnIAPLoaded();
    shop->IAPLoaded = true;
  };
  // Handle errors in the same way, so that the page stops waiting.
  shop.Context->IapController->GetIapProducts(/*onProducts*/ onResponse, /*onError*/ onResponse);
}

// ---------- Special packs

// Called for each offer in the inbox. Collects the ones to show as special packs.
void ShopContentLoader::Visit(const ShopOfferMessage& message) {
  bool isPurchasable = !message.IsIAP() || Lib::Iap::HasStore();
  if (message.IsFree() || !message.OfferTypes.Contains("Shop") || !isPurchasable) return;
  const auto& messages = Player().Profile.Inbox.Messages;
  visibleOffers.push_back(std::static_pointer_cast<const ShopOfferMessage>(messages.at(message.Id)));
}

// Reuses the existing panels, starting with the lowest one on the page. New panels are added at the top, because the
// offers are sorted by ascending importance.
void ShopContentLoader::ShowSpecialPacks() {
  visibleOffers.clear();
  Player().Profile.Inbox.Accept(*this);
  std::ranges::stable_sort(visibleOffers, {}, &ShopOfferMessage::Priority);
  for (size_t i = 0; i < visibleOffers.size(); i++) {
    bool isNew = i == specialPacks.size();
    if (isNew) specialPacks.push_back(CreatePanel<ShopPackController>(shop.ShopPackCategoryRes, shop));
    Ref<ShopPackController> pack = specialPacks[i];
    if (isNew) shop.ShopView()->AddCategory(*pack, /*asFirstSibling*/ true);
    pack->Show(visibleOffers[i]);
  }
  // Backwards, because each destroyed pack removes itself from the list.
  for (size_t i = specialPacks.size(); i-- > visibleOffers.size();) specialPacks[i]->Owner()->DestroyNow();
  visibleOffers.clear();
}

void ShopContentLoader::RemovedPackCategory(ShopPackController& pack) { std::erase(specialPacks, Ref(&pack)); }

}  // namespace App::Ui
