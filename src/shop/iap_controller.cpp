#include "shop/iap_controller.h"

#include <fmt/format.h>

#include "data/user.h"
#include "engine/core/routine.h"
#include "framework/service_locator.h"
#include "kit/card_memory.h"
#include "kit/ui_message_box.h"
#include "net/session.h"
#include "player/hud_helper.h"
#include "res/text_manager.h"
#include "services/analytics_manager.h"
#include "shop/gem_packs_purchaser.h"
#include "shop/special_packs_purchaser.h"
#include "ui/ui_manager.h"

namespace App {

using Lib::Iap::IAPManager;
using Lib::Iap::IStorePlugin;
using Usr::Data::ShopOfferMessage;

constexpr auto Overlay = "IapController";
constexpr auto InvalidPayment = "Payment details invalid";  // The server has judged it: the store may forget it.

void IapController::Init() {
  if (Ref<IStorePlugin> store = Kelvar::AGame::Service<IStorePlugin>()) {
    constexpr int pageSize = 20;
    iapManager = std::make_unique<Lib::Iap::AndroidIAPManager>(store, pageSize);
    iapManager->OnGetItems.Add<&IapController::OnGetItems>(this);
    iapManager->OnGetItemsError.Add<&IapController::OnGetItemsError>(this);
    iapManager->OnGetPendingPurchases.Add<&IapController::OnGetPendingPurchases>(this);
    iapManager->OnBuy.Add<&IapController::OnBuy>(this);
    iapManager->OnBuyError.Add<&IapController::OnBuyError>(this);
  }
  GetIapProducts({});
}

void IapController::Start() {
  started = true;
  RunBuyQueue();
}

void IapController::OnResume() { context.UiManager->HideNetActionLoading(Overlay); }

void IapController::OnDestroy() { iapManager.reset(); }

// What the game can sell.

const std::vector<Db::StorePackage>& IapController::StorePackages() const {
  static const std::vector<Db::StorePackage> none;
  const auto* packages = context.User ? context.User->Data.StorePackages.Find(PlatformId) : nullptr;
  return packages ? *packages : none;
}
static const Db::StorePackage* FindPackage(const std::vector<Db::StorePackage>& packages,
                                           std::string Db::StorePackage::*what, std::string_view value) {
  auto found = std::ranges::find(packages, value, what);
  return found == packages.end() ? nullptr : &*found;
}
const Db::StorePackage* IapController::GetStorePackage(std::string_view id) const {
  return FindPackage(StorePackages(), &Db::StorePackage::ID, id);
}
const Db::StorePackage* IapController::GetStorePackageOfType(std::string_view type) const {
  return FindPackage(StorePackages(), &Db::StorePackage::Type, type);
}

const IapController::IAPProduct* IapController::GetProduct(std::string_view id) const {
  auto found = std::ranges::find(products, id, &IAPProduct::ProductId);
  return found == products.end() ? nullptr : &*found;
}
const IapController::IAPProduct* IapController::GetProduct(const ShopOfferMessage& offer) const {
  const std::string* id = offer.StoreIds.Find(StoreId);
  return id ? GetProduct(*id) : nullptr;
}
std::string IapController::GetProductPrice(std::string_view id) const {
  const IAPProduct* product = GetProduct(id);
  return product ? product->LocalizedPrice : "";
}

// The offers in the player's inbox that cost money, with their product.
static std::vector<std::pair<std::string, std::shared_ptr<const ShopOfferMessage>>> PaidOffers(
    const Usr::User& player) {
  std::vector<std::pair<std::string, std::shared_ptr<const ShopOfferMessage>>> offers;
  for (const auto& [id, message] : player.Profile.Inbox.Messages) {
    auto offer = std::dynamic_pointer_cast<const ShopOfferMessage>(message);
    const std::string* product = offer ? offer->StoreIds.Find(IapController::StoreId) : nullptr;
    if (product) offers.emplace_back(*product, offer);
  }
  return offers;
}

std::vector<std::string> IapController::GetInappProductIDs() const {
  std::vector<std::string> ids;
  for (const Db::StorePackage& package : StorePackages()) {
    if (package.Type != "subscription") ids.push_back(package.ID);
  }
  for (const auto& [product, offer] : PaidOffers(*context.User)) ids.push_back(product);
  return ids;
}

std::shared_ptr<const ShopOfferMessage> IapController::GetOfferMessageForProduct(std::string_view productId) const {
  for (const auto& [product, offer] : PaidOffers(*context.User)) {
    if (product == productId) return offer;
  }
  return nullptr;
}

void IapController::GetIapProducts(OnProducts onGetItems, OnError onGetItemsError) {
  onGetItemsCallback = std::move(onGetItems);
  onGetItemsErrorCallback = std::move(onGetItemsError);
  std::vector<std::string> ids = GetInappProductIDs();
  if (iapManager && !ids.empty()) return iapManager->GetItems(ids);
  Engine::CallLater(context.UiManager, 0, [self = Ref<IapController>(this)] {
    if (OnProducts callback = self ? self->onGetItemsCallback : nullptr) callback({});  // It may clear itself.
  });
}

void IapController::ClearGetItemsCallbacks() {
  onGetItemsCallback = {};
  onGetItemsErrorCallback = {};
}

void IapController::OnGetItems(const std::vector<IAPProduct>& list) {
  products = list;
  productsFetched = true;
  RunBuyQueue();
  if (!askedForPending && buyQueue.empty()) {
    askedForPending = true;
    iapManager->GetPendingPurchases();
  }
  if (OnProducts callback = onGetItemsCallback) callback(products);
}

void IapController::OnGetItemsError(int code, const std::string& message) {
  if (OnError callback = onGetItemsErrorCallback) callback(code, message);
}

// From the tap to what was bought.

void IapController::Buy(const std::string& productId, OnBought onBuy, OnError onBuyError) {
  if (!iapManager) {
    if (onBuyError)
      onBuyError(Lib::Iap::AndroidIAPManager::BILLING_RESPONSE_RESULT_BILLING_UNAVAILABLE, "There is no store");
    return;
  }
  context.UiManager->ShowNetActionLoading(true, Overlay);
  askedProduct = productId;
  onBuyCallback = std::move(onBuy);
  onBuyErrorCallback = std::move(onBuyError);
  iapManager->Buy(productId, context.Session->UserKey());
}

void IapController::OnBuyError(int code, const std::string& message) { Fail(askedProduct, code, message); }

void IapController::OnGetPendingPurchases(const std::vector<Lib::Iap::IAPPendingPurchase>& purchases) {
  for (const auto& pending : purchases) OnBuy(pending.ProductId, pending.Purchase);
}

void IapController::OnBuy(const std::string& productId, const IAPProductPurchase& purchase) {
  context.UiManager->HideNetActionLoading(Overlay);
  buyQueue.push_back({productId, purchase});
  RunBuyQueue();
}

void IapController::RunBuyQueue() {
  if (!CanPerformBuy()) return;
  for (const Purchase& purchase : std::exchange(buyQueue, {})) Deliver(purchase);
}

// The server decides, also about things that this device has never heard of: the player has paid.
void IapController::Deliver(const Purchase& purchase) {
  if (!underWay.insert(purchase.Record.PurchaseData).second) return;  // The store tells twice what was just bought.
  const Db::StorePackage* package = GetStorePackage(purchase.ProductId);
  auto offer = package ? nullptr : GetOfferMessageForProduct(purchase.ProductId);
  const IAPProduct* product = GetProduct(purchase.ProductId);
  if (!package) Ui::Data::UserSnapshot::Save();
  context.UiManager->ShowNetActionLoading(false, Overlay);

  auto credited = [self = Ref<IapController>(this), purchase, package,
                   offer](const Net::Api::PurchaseResponse& answer) {
    if (!self || !self->iapManager) return;  // The next start asks again.
    self->underWay.erase(purchase.Record.PurchaseData);
    self->context.UiManager->HideNetActionLoading(Overlay);
    if (answer.Message == InvalidPayment) {
      Ui::UiMessageBox::OpenSupportMessage(self->context.TextManager->GetText("STR_PAYMENT_DETAILS_INVALID"));
      self->iapManager->ConsumePurchase(purchase.Record);
      return self->Fail(purchase.ProductId, 0, answer.Message);
    }
    if (!answer.Success()) {  // It stays with the store, and comes back after the restart.
      self->Fail(purchase.ProductId, answer.ResponseCode, answer.Message);
      Net::Session& session = *self->context.Session;
      return session.OnNetError(
          {answer.ResponseCode, answer.Message, [&session] { session.Services.Shell.Restart(); }});
    }
    self->TrackRevenue(purchase);
    if (!package || package->Type != "subscription") self->iapManager->ConsumePurchase(purchase.Record);
    auto before = package ? Ui::Data::UserStatusData() : Ui::Data::UserSnapshot::GetUserData();
    self->Thank(purchase.ProductId, [self, id = purchase.ProductId, package, offer, reward = answer.Reward, before] {
      auto finished = [self, id] {
        if (self) self->Finish(id);
      };
      if (package) return Ui::GemPacksPurchaser::ProcessReward(id, finished);
      std::vector<std::string> units;
      for (const auto& [unit, count] : reward.Units) units.push_back(unit);
      Ui::Data::NewUnitsHelper::CheckForNewUnits(units, before.OwnedUnits);
      ShopOfferMessage unknown;  // It has left the inbox since it was paid for.
      unknown.Chest = "golden";
      Ui::SpecialPacksPurchaser::ProcessReward(offer ? *offer : unknown, reward, before, true);
      finished();
    });
  };
  context.Session->Actions.Purchase(StoreId, purchase.Record.PurchaseData, purchase.Record.ValidationData,
                                    product ? product->PriceInMicropennies : "",
                                    product ? product->PriceCurrencyCode : "", credited);
}

// Whoever waits for it sees it at once. What comes on its own waits for the lobby, and until no window is open there:
// one after the other gets its moment.
void IapController::Thank(const std::string& productId, std::function<void()> thank) {
  if (productId == askedProduct) return thank();
  thanks.push_back(std::move(thank));
  if (thanks.size() == 1) ThankNext();
}

void IapController::ThankNext() {
  constexpr float breath = 0.3f;
  if (Ui::HudHelper::GetHud() && context.WindowManager->GetWindowsCount() == 0) {
    thanks.front()();
    thanks.pop_front();
  }
  if (thanks.empty()) return;
  Engine::CallLater(context.UiManager, breath, [self = Ref<IapController>(this)] {
    if (self) self->ThankNext();
  });
}

void IapController::Finish(const std::string& productId) {
  if (productId != askedProduct) return;
  askedProduct.clear();
  onBuyErrorCallback = {};
  if (OnBought callback = std::exchange(onBuyCallback, {})) callback(productId);
}

void IapController::Fail(const std::string& productId, int code, const std::string& message) {
  context.UiManager->HideNetActionLoading(Overlay);
  if (productId != askedProduct) return;
  askedProduct.clear();
  onBuyCallback = {};
  if (OnError callback = std::exchange(onBuyErrorCallback, {})) callback(code, message);
}

void IapController::TrackRevenue(const Purchase& purchase) const {
  const IAPProduct* product = GetProduct(purchase.ProductId);
  if (!product) return;
  float price = static_cast<float>(std::atof(product->PriceInMicropennies.c_str()) / 1'000'000);
  AnalyticsManager::Instance().TrackPurchase(product->ProductId, price, product->PriceCurrencyCode);
  constexpr float share = 0.61f;  // What is left of a price.
  AttributionLayer::ValidatePurchase(purchase.Record.ValidationData, fmt::format("{:.4f}", price * share),
                                     product->PriceCurrencyCode, purchase.Record.OrderId);
  AttributionLayer::SetCurrencyCode(product->PriceCurrencyCode);
  AttributionLayer::TrackRichEvent("af_purchase", Json::Object({{"af_content_id", product->ProductId},
                                                                {"af_revenue", price},
                                                                {"af_currency", product->PriceCurrencyCode}}));
}

}  // namespace App
