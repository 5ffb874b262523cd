#include "shop/iap_controller.h"

#include <fmt/format.h>

#include "base/digest.h"
#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/system/log.h"
#include "engine/system/settings.h"
#include "framework/service_locator.h"
#include "net/session.h"
#include "net/shop_actions.h"
#include "res/text_manager.h"
#include "services/analytics_manager.h"
#include "shop/gem_packs_purchaser.h"
#include "shop/special_packs_purchaser.h"
#include "ui/game.h"
#include "ui/ui_manager.h"
#include "ui_common/card_memory.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"

namespace App {

using Lib::Iap::IAPManager;
using Lib::Iap::IStorePlugin;
using Usr::Data::ShopOfferMessage;

constexpr auto InputLockOwner = "IapController";
constexpr auto PresentedPurchasesKey = "thankedForPurchases";
// The server's message if it rejects the receipt.
constexpr auto InvalidPayment = "Payment details invalid";

void IapController::Init() {
  if (Ref<IStorePlugin> store = Kelvar::AGame::Service<IStorePlugin>()) {
    constexpr int pageSize = 20;
    iapManager = std::make_unique<Lib::Iap::AndroidIAPManager>(store, pageSize);
    iapManager->OnGetItems.Add<&IapController::OnGetItems>(this);
    iapManager->OnGetItemsError.Add<&IapController::OnGetItemsError>(this);
    iapManager->OnGetPendingPurchases.Add<&IapController::OnGetPendingPurchases>(this);
    iapManager->OnBuy.Add<&IapController::OnBuy>(this);
    iapManager->OnBuyError.Add<&IapController::FailOrder>(this);
  }
  GetIapProducts({});  // When the products have arrived, OnGetItems also requests pending purchases.
}

void IapController::Start() {
  started = true;
  RunBuyQueue();
}

void IapController::OnDestroy() { iapManager.reset(); }

// ---------- Products

const std::vector<Db::StorePackage>& IapController::StorePackages() const {
  static const std::vector<Db::StorePackage> none;
  const auto* packages = context.User ? Player().Data.StorePackages.Find(PlatformId) : nullptr;
  return packages ? *packages : none;
}
static const Db::StorePackage* FindPackage(const std::vector<Db::StorePackage>& packages,
                                           std::string Db::StorePackage::*field, std::string_view value) {
  auto found = std::ranges::find(packages, value, field);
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

// Returns the offers in the player's inbox that cost real money, each with its product ID.
static std::vector<std::pair<std::string, std::shared_ptr<const ShopOfferMessage>>> FindPaidOffers(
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
  for (const auto& [product, offer] : FindPaidOffers(Player())) ids.push_back(product);
  return ids;
}

std::shared_ptr<const ShopOfferMessage> IapController::GetOfferMessageForProduct(std::string_view productId) const {
  for (const auto& [product, offer] : FindPaidOffers(Player())) {
    if (product == productId) return offer;
  }
  return nullptr;
}

void IapController::GetIapProducts(OnProducts onProducts, OnError onError) {
  std::vector<std::string> ids = GetInappProductIDs();
  bool isAlreadyRequested = !productRequests.empty() && productRequests.back().Ids == ids;
  if (!isAlreadyRequested) productRequests.push_back({.Ids = ids});
  productRequests.back().Callbacks.push_back({std::move(onProducts), std::move(onError)});
  if (isAlreadyRequested) return;
  if (iapManager && !ids.empty()) return iapManager->GetItems(ids);
  auto reportNoProducts = [this] {
    CompleteRequest([](const auto& callbacks) {
      if (callbacks.OnSuccess) callbacks.OnSuccess({});
    });
  };
  // Callers expect the callback in a later frame.
  Engine::CallLater(context.UiManager, 0, IfAlive(this, reportNoProducts));
}

// Calls the callbacks of the oldest request. Removes the request first, because the callbacks may start another one.
void IapController::CompleteRequest(const std::function<void(const ProductCallbacks& callbacks)>& notify) {
  if (productRequests.empty()) return;
  ProductRequest request = std::move(productRequests.front());
  productRequests.pop_front();
  for (const auto& callbacks : request.Callbacks)
    Engine::RunGuarded("a callback of IapController::GetIapProducts", [&] { notify(callbacks); });
}

void IapController::OnGetItems(const std::vector<IAPProduct>& list) {
  products = list;
  productsFetched = true;
  RunBuyQueue();
  if (!hasRequestedPending && buyQueue.empty()) {
    hasRequestedPending = true;
    iapManager->GetPendingPurchases();
  }
  CompleteRequest([&](const auto& callbacks) {
    if (callbacks.OnSuccess) callbacks.OnSuccess(list);
  });
}

void IapController::OnGetItemsError(int code, const std::string& message) {
  CompleteRequest([&](const auto& callbacks) {
    if (callbacks.OnFailure) callbacks.OnFailure(code, message);
  });
}

// ---------- Purchases

void IapController::Buy(const std::string& productId, OnBought onBuy, OnError onBuyError) {
  const char* error = nullptr;
  if (!iapManager) error = "No store is available";
  else if (IsBuying(productId)) error = "The product is already being bought";
  if (error) {
    if (onBuyError) onBuyError(Lib::Iap::AndroidIAPManager::BILLING_RESPONSE_RESULT_BILLING_UNAVAILABLE, error);
    return;
  }
  // If the store doesn't respond, input is unblocked this many seconds after the player has returned from the store's
  // window.
  constexpr float maxWait = 1;
  UnblockInput();
  inputLock.emplace(InputLockOwner);
  timeout = ServiceTimeout::Begin(IfAlive(this, [this] { inputLock.reset(); }), maxWait);
  orders[productId] = {std::move(onBuy), std::move(onBuyError), context.WindowManager->GetActualWindow()};
  iapManager->Buy(productId, context.Session->UserKey());
}

bool IapController::IsBuying(std::string_view productId) const {
  return orders.contains(std::string(productId)) || (iapManager && iapManager->IsBuying(productId));
}

void IapController::UnblockInput() {
  if (timeout) timeout->End();
  inputLock.reset();
}

void IapController::OnGetPendingPurchases(const std::vector<Lib::Iap::IAPPendingPurchase>& purchases) {
  for (const auto& pending : purchases) OnBuy(pending.ProductId, pending.Purchase);
}

void IapController::OnBuy(const std::string& productId, const IAPProductPurchase& purchase) {
  // If the store is still processing the order, this is an earlier purchase of the same product, reported late.
  bool isRequested = orders.contains(productId) && !iapManager->IsBuying(productId);
  if (isRequested) UnblockInput();
  buyQueue.push_back({productId, purchase, isRequested});
  RunBuyQueue();
}

void IapController::RunBuyQueue() {
  if (!CanPerformBuy()) return;
  for (const Purchase& purchase : std::exchange(buyQueue, {})) SubmitPurchase(purchase);
}

// Sends every purchase to the server, even if the game database doesn't contain the product, because the player has
// paid.
void IapController::SubmitPurchase(Purchase purchase) {
  if (!sentPurchases.insert(purchase.Record.PurchaseData).second) return;  // The store may report a purchase twice.
  purchase.Offer = GetOfferMessageForProduct(purchase.ProductId);
  // Special packs can contain cards. ShowReward uses the snapshot to find out which of them are new.
  if (!GetStorePackage(purchase.ProductId)) Ui::Data::UserSnapshot::Save();
  bool isPlayerWaiting = purchase.IsRequested && context.UiManager->PopupQueue.IsLobbyOpen() &&
                         context.WindowManager->GetActualWindow() == orders[purchase.ProductId].Window;
  const IAPProduct* product = GetProduct(purchase.ProductId);
  std::function<void(const Net::Api::PurchaseResponse&)> onResponse =
      IfAlive(this, [this, purchase](const auto& response) {
        // The game is restarting. The store will report the purchase again afterwards.
        if (!iapManager) return;
        if (!response.Success()) sentPurchases.erase(purchase.Record.PurchaseData);
        OnPurchaseResponse(purchase, response);
      });
  if (isPlayerWaiting) onResponse = Ui::WithInputLock(std::move(onResponse), InputLockOwner);
  context.Session->Actions.Shop->Purchase(StoreId, purchase.Record.PurchaseData, purchase.Record.ValidationData,
                                          product ? product->PriceInMicropennies : "",
                                          product ? product->PriceCurrencyCode : "", onResponse);
}

void IapController::OnPurchaseResponse(const Purchase& purchase, const Net::Api::PurchaseResponse& response) {
  if (!response.Success()) return OnPurchaseFailed(purchase, response);
  const Db::StorePackage* package = GetStorePackage(purchase.ProductId);
  // Consuming a product allows the player to buy it again. The store's own subscriptions can't be consumed.
  if (!package || package->Type != "subscription") iapManager->ConsumePurchase(purchase.Record);
  // The player has already seen the reward. The store reports a purchase again if consuming it failed.
  if (WasPresented(purchase.Record)) return;
  TrackRevenue(purchase);
  ShowReward(purchase, response.Reward);
}

void IapController::OnPurchaseFailed(const Purchase& purchase, const Net::Api::PurchaseResponse& response) {
  Net::Session& session = *context.Session;
  if (response.Message == InvalidPayment) {
    iapManager->ConsumePurchase(purchase.Record);
    QueuePopup(purchase, [text = context.TextManager->GetText("STR_PAYMENT_DETAILS_INVALID")] {
      Ui::UiMessageBox::OpenSupportMessage(text);
    });
  } else if (purchase.IsRequested && response.IsOutdated) {
    // The purchase hasn't been consumed, so the store reports it again the next time the game starts.
    QueuePopup(purchase, [&session, reason = response.Message] { session.OnOutdatedRequest(reason); });
  } else if (purchase.IsRequested) {
    QueuePopup(purchase, [&session, code = response.ResponseCode, message = response.Message] {
      session.OnNetError({code, message, [&session] { session.Services.Shell.Restart(); }});
    });
  }
  // Must come last, because it removes the order, which QueuePopup needs.
  if (purchase.IsRequested) FailOrder(purchase.ProductId, response.ResponseCode, response.Message);
}

void IapController::ShowReward(const Purchase& purchase, const Db::Reward& reward) {
  const Db::StorePackage* package = GetStorePackage(purchase.ProductId);
  auto snapshot = package ? Ui::Data::UserStatusData() : Ui::Data::UserSnapshot::GetUserData();
  auto presentReward = [this, purchase, package, reward, snapshot] {
    MarkAsPresented(purchase.Record);
    auto onSeen = IfAlive(this, [this, purchase] {
      if (purchase.IsRequested) CompleteOrder(purchase.ProductId);
    });
    if (package) return Ui::GemPacksPurchaser::ProcessReward(purchase.ProductId, reward, onSeen);
    std::vector<std::string> units;
    for (const auto& [unit, count] : reward.Units) units.push_back(unit);
    Ui::Data::NewUnitsHelper::CheckForNewUnits(units, snapshot.OwnedUnits);
    ShopOfferMessage replacementOffer;  // Used if the offer has been removed from the inbox since the player paid.
    replacementOffer.Chest = "golden";
    constexpr bool showConfirmation = true;
    Ui::SpecialPacksPurchaser::ProcessReward(purchase.Offer ? *purchase.Offer : replacementOffer, reward, snapshot,
                                             showConfirmation);
    onSeen();
  };
  QueuePopup(purchase, IfAlive(this, presentReward));
}

// Shows a popup about this purchase: immediately if the player is still waiting in the window where they paid,
// otherwise as soon as they aren't busy.
void IapController::QueuePopup(const Purchase& purchase, std::function<void()> showPopup) {
  constexpr int priority = 1'000'000;  // Purchases come first, because the player has paid.
  auto order = orders.find(purchase.ProductId);
  bool hasWindow = purchase.IsRequested && order != orders.end();
  context.UiManager->PopupQueue.Add(std::move(showPopup), priority, hasWindow ? order->second.Window : nullptr);
}

// The latest purchases that the player has seen are stored on the device, but only as digests, because purchase data
// identifies the player.
static std::string GetDigest(const IapController::IAPProductPurchase& purchase) {
  return MD5::Md5Sum(purchase.PurchaseData);
}
bool IapController::WasPresented(const IAPProductPurchase& purchase) const {
  return context.DataSaver->GetString(PresentedPurchasesKey).find(GetDigest(purchase)) != std::string::npos;
}
void IapController::MarkAsPresented(const IAPProductPurchase& purchase) {
  constexpr size_t digestLength = 32, maxLength = 50 * digestLength;
  std::string digests = GetDigest(purchase) + context.DataSaver->GetString(PresentedPurchasesKey);
  context.DataSaver->Save(PresentedPurchasesKey, digests.substr(0, maxLength));
}

void IapController::CompleteOrder(const std::string& productId) {
  auto order = orders.extract(productId);
  if (order && order.mapped().Bought) order.mapped().Bought(productId);
}

void IapController::FailOrder(const std::string& productId, int code, const std::string& message) {
  UnblockInput();
  auto order = orders.extract(productId);
  if (order && order.mapped().Failed) order.mapped().Failed(code, message);
}

void IapController::TrackRevenue(const Purchase& purchase) const {
  const IAPProduct* product = GetProduct(purchase.ProductId);
  if (!product) return;
  constexpr double microsPerUnit = 1'000'000;
  float price = float(std::atof(product->PriceInMicropennies.c_str()) / microsPerUnit);
  AnalyticsManager::Instance().TrackPurchase(product->ProductId, price, product->PriceCurrencyCode);
  constexpr float revenueShare = 0.61f;  // The fraction of the price that remains after deductions.
  AttributionLayer::ValidatePurchase(purchase.Record.ValidationData, fmt::format("{:.4f}", price * revenueShare),
                                     product->PriceCurrencyCode, purchase.Record.OrderId);
  AttributionLayer::SetCurrencyCode(product->PriceCurrencyCode);
  AttributionLayer::TrackRichEvent("af_purchase", Json::Object({{"af_content_id", product->ProductId},
                                                                {"af_revenue", price},
                                                                {"af_currency", product->PriceCurrencyCode}}));
}

}  // namespace App
