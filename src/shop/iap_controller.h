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

// Purchases for money. The player pays the store; the game's server looks at the store's receipt and credits what was
// bought; only then does the store forget the purchase. Whatever goes wrong on the way, it comes back at the next
// start.
class IapController : public Tracked {
public:
  using IAPProduct = Lib::Iap::IAPProduct;
  using IAPProductPurchase = Lib::Iap::IAPProductPurchase;
  using OnProducts = std::function<void(const std::vector<IAPProduct>& products)>;
  using OnBought = std::function<void(const std::string& productId)>;
  using OnError = std::function<void(int code, const std::string& message)>;
  static constexpr const char* PlatformId = "Android";
  static constexpr const char* StoreId = "android";  // How offers call it.

  explicit IapController(const Lib::Ui::UiContext& context) : context(context) {}

  void Init();   // The player is known: what can be bought is looked up.
  void Start();  // The lobby is open: what was paid for is delivered from now on.
  void OnDestroy();

  // Whoever asks gets one answer, in a later frame at the earliest: without a store there is nothing to buy.
  void GetIapProducts(OnProducts onGetItems, OnError onGetItemsError = {});

  // Exactly one of the two is called: when the player has what they paid for and has seen it, or when there is no
  // purchase. Fingers are off meanwhile, but not for longer than the player wants; what is being bought can't be bought
  // again before that has ended. Buttons that sell for money know (StoreButton).
  void Buy(const std::string& productId, OnBought onBuy, OnError onBuyError = {});
  bool IsBuying(std::string_view productId) const;

  const std::vector<Db::StorePackage>& StorePackages() const;  // Packs of gems, subscriptions and tickets.
  const Db::StorePackage* GetStorePackage(std::string_view id) const;
  const Db::StorePackage* GetStorePackageOfType(std::string_view type) const;
  const IAPProduct* GetProduct(std::string_view id) const;  // None as long as the store hasn't said that it sells it.
  const IAPProduct* GetProduct(const Usr::Data::ShopOfferMessage& offer) const;
  std::string GetProductPrice(std::string_view id) const;  // Empty without one.

private:
  struct Purchase {
    std::string ProductId;
    IAPProductPurchase Record;
    bool IsRequested = false;  // Somebody waits for just this one; else it comes by itself.
    std::shared_ptr<const Usr::Data::ShopOfferMessage> Offer;  // It leaves the inbox before the answer is told.
  };
  struct ProductRequest {  // For products, with all who want to know.
    std::vector<std::string> Ids;
    std::vector<std::pair<OnProducts, OnError>> Callbacks;
  };
  struct Order {
    OnBought Bought;
    OnError Failed;
    Ref<Lib::Ui::WindowController> Window;  // The player paid there, or in none.
  };
  std::vector<std::string> GetInappProductIDs() const;
  std::shared_ptr<const Usr::Data::ShopOfferMessage> GetOfferMessageForProduct(std::string_view productId) const;

  void OnGetItems(const std::vector<IAPProduct>& list);
  void OnGetItemsError(int code, const std::string& message);
  void OnGetPendingPurchases(const std::vector<Lib::Iap::IAPPendingPurchase>& purchases);
  void OnBuy(const std::string& productId, const IAPProductPurchase& purchase);
  void CompleteRequest(const std::function<void(const std::pair<OnProducts, OnError>& asker)>& answer);

  bool CanPerformBuy() const { return productsFetched && started; }
  void RunBuyQueue();
  void Deliver(Purchase purchase);
  void OnPurchaseResponse(const Purchase& purchase, const Net::Api::PurchaseResponse& answer);
  void Show(const Purchase& purchase, std::function<void()> show);
  void ShowReward(const Purchase& purchase, const Db::Reward& reward);
  bool WasShown(const IAPProductPurchase& purchase) const;
  void RememberShown(const IAPProductPurchase& purchase);
  void UnblockInput();
  void TrackRevenue(const Purchase& purchase) const;
  void Finish(const std::string& productId);                                      // Whoever asked for it is told...
  void Fail(const std::string& productId, int code, const std::string& message);  // ... one or the other.

  const Lib::Ui::UiContext& context;
  std::unique_ptr<Lib::Iap::IAPManager> iapManager;  // None without a store.
  std::vector<IAPProduct> products;
  std::deque<ProductRequest> productRequests;  // With the store, the first one first.
  std::map<std::string, Order> orders;         // By their product.
  std::optional<Ui::InputLock> inputLock;      // While the player is in the store's window.
  Ref<ServiceTimeout> timeout;                 // With it.
  std::vector<Purchase> buyQueue;              // Paid for before the game was ready to deliver.
  std::set<std::string> sentPurchases;         // The server has been asked about these.
  bool productsFetched = false;
  bool started = false;
  bool hasRequestedPending = false;
};

}  // namespace App
