#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "data/reward.h"
#include "data/shop_records.h"
#include "services/iap_manager.h"
#include "services/service_timeout.h"
#include "ui_common/input_lock.h"

namespace App::Usr::Data {
struct ShopOfferMessage;
}
namespace App::Net::Api {
struct PurchaseResponse;
}
namespace Lib::Ui {
struct UiContext;
class WindowController;
}  // namespace Lib::Ui

namespace App {

// Handles real-money purchases. The player pays in the store, the server validates the store's receipt and credits the
// purchase, and the game then confirms the purchase to the store by consuming it. If this process is interrupted, the
// store reports the purchase again the next time the game starts.
class IapController : public Tracked {
public:
  using IAPProduct = Lib::Iap::IAPProduct;
  using IAPProductPurchase = Lib::Iap::IAPProductPurchase;
  using OnProducts = std::function<void(const std::vector<IAPProduct>& products)>;
  using OnBought = std::function<void(const std::string& productId)>;
  using OnError = std::function<void(int code, const std::string& message)>;
  static constexpr const char* PlatformId = "Android";
  static constexpr const char* StoreId = "android";  // The store's name in offers.

  explicit IapController(const Lib::Ui::UiContext& context) : context(context) {}

  void Init();   // Call this when the player's profile is available. Requests the products from the store.
  void Start();  // Call this when the lobby is open. Starts delivering paid purchases.
  void OnDestroy();

  // Requests the products from the store. Calls one of the callbacks in a later frame. Without a store, the list of
  // products is empty.
  void GetIapProducts(OnProducts onProducts, OnError onError = {});

  // Calls exactly one of the callbacks: `onBuy` when the purchase has been credited and presented, or `onBuyError` if
  // it was cancelled, failed, or won't be delivered until the game starts again. Blocks touch input while the player
  // waits for the store and the server, but not for long if the store doesn't respond. Until a callback has been
  // called, the player can't buy the same product again, and StoreButton shows why.
  void Buy(const std::string& productId, OnBought onBuy, OnError onBuyError = {});
  bool IsBuying(std::string_view productId) const;

  const std::vector<Db::StorePackage>& StorePackages() const;  // Gem packs, subscriptions and ticket packs.
  const Db::StorePackage* GetStorePackage(std::string_view id) const;
  const Db::StorePackage* GetStorePackageOfType(std::string_view type) const;
  // Null until the store has confirmed that it sells the product.
  const IAPProduct* GetProduct(std::string_view id) const;
  const IAPProduct* GetProduct(const Usr::Data::ShopOfferMessage& offer) const;
  std::string GetProductPrice(std::string_view id) const;  // Empty if GetProduct returns null.

private:
  struct Purchase {
    std::string ProductId;
    IAPProductPurchase Record;
    // True if a call to Buy is waiting for this purchase. False for an earlier purchase that is delivered late.
    bool IsRequested = false;
    // Kept here, because the offer is removed from the inbox before the response is handled.
    std::shared_ptr<const Usr::Data::ShopOfferMessage> Offer;
  };
  struct ProductCallbacks {
    OnProducts OnSuccess;
    OnError OnFailure;
  };
  struct ProductRequest {
    std::vector<std::string> Ids;
    std::vector<ProductCallbacks> Callbacks;
  };
  struct Order {
    OnBought Bought;
    OnError Failed;
    Ref<Lib::Ui::WindowController> Window;  // The window the player paid in, if any.
  };
  std::vector<std::string> GetInappProductIDs() const;
  std::shared_ptr<const Usr::Data::ShopOfferMessage> GetOfferMessageForProduct(std::string_view productId) const;

  void OnGetItems(const std::vector<IAPProduct>& list);
  void OnGetItemsError(int code, const std::string& message);
  void OnGetPendingPurchases(const std::vector<Lib::Iap::IAPPendingPurchase>& purchases);
  void OnBuy(const std::string& productId, const IAPProductPurchase& purchase);
  void CompleteRequest(const std::function<void(const ProductCallbacks& callbacks)>& notify);

  bool CanPerformBuy() const { return productsFetched && started; }
  void RunBuyQueue();
  void SubmitPurchase(Purchase purchase);
  void OnPurchaseResponse(const Purchase& purchase, const Net::Api::PurchaseResponse& response);
  void OnPurchaseFailed(const Purchase& purchase, const Net::Api::PurchaseResponse& response);
  void QueuePopup(const Purchase& purchase, std::function<void()> showPopup);
  void ShowReward(const Purchase& purchase, const Db::Reward& reward);
  bool WasPresented(const IAPProductPurchase& purchase) const;
  void MarkAsPresented(const IAPProductPurchase& purchase);
  void UnblockInput();
  void TrackRevenue(const Purchase& purchase) const;
  void CompleteOrder(const std::string& productId);                                    // Calls Order::Bought.
  void FailOrder(const std::string& productId, int code, const std::string& message);  // Calls Order::Failed.

  const Lib::Ui::UiContext& context;
  std::unique_ptr<Lib::Iap::IAPManager> iapManager;  // Null without a store.
  std::vector<IAPProduct> products;
  std::deque<ProductRequest> productRequests;  // Requests that are waiting for the store, oldest first.
  std::map<std::string, Order> orders;         // By product ID.
  std::optional<Ui::InputLock> inputLock;      // Set while the player is in the store's window.
  Ref<ServiceTimeout> timeout;                 // Ends `inputLock` if the store doesn't respond.
  std::vector<Purchase> buyQueue;              // Paid purchases to deliver as soon as the game is ready.
  std::set<std::string> sentPurchases;         // Purchases that the server has been asked to credit.
  bool productsFetched = false;
  bool started = false;
  bool hasRequestedPending = false;
};

}  // namespace App
