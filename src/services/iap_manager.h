#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "base/fields.h"
#include "engine/core/component_class.h"
#include "framework/service_locator.h"

// In-app purchases: products that players buy with real money in the device's store.
namespace Lib::Iap {

// A product in the store.
struct IAPProduct {
  std::string ProductId;
  std::string Title;
  std::string Description;
  std::string PriceCurrencyCode;    // Such as "EUR".
  std::string LocalizedPrice;       // The price to display, such as "€1.00".
  std::string PriceInMicropennies;  // The price in millionths of the currency unit.
  std::string Type;                 // "inapp" or "subs".
  FIELDS(Named("productId", ProductId), Named("title", Title), Named("description", Description),
         Named("price_currency_code", PriceCurrencyCode), Named("price", LocalizedPrice),
         Named("price_amount_micros", PriceInMicropennies), Named("type", Type))
};

// The store's confirmation of a purchase. The signature and the data are sent to the game server unchanged.
struct IAPProductPurchase {
  std::string ValidationData;  // The store's signature.
  std::string PurchaseData;    // The JSON string from the store's response.
  std::string OrderId;
};

struct IAPPendingPurchase {
  std::string ProductId;
  IAPProductPurchase Purchase;
};

// The interface to the store, which is different on each platform. To support a store, register an implementation in
// AGame. Without one, nothing is sold for real money. The implementation has to send each response as a JSON string to
// the "onIAPMessage" operation of the object "IAPCallbackHandlerObject".
class IStorePlugin {
public:
  virtual ~IStorePlugin() = default;
  // Methods and their arguments: "getItems" (IDs as a JSON list, type), "buy" (ID, payload, type), "getPurchases"
  // (type), "consumePurchase" (token).
  virtual void CallStatic(const std::string& method, const std::vector<std::string>& arguments) = 0;
};

// If false, nothing is sold for real money.
inline bool HasStore() { return bool(Kelvar::AGame::Service<IStorePlugin>()); }

// Sends requests to the store, and reports its responses.
class IAPManager : public Tracked {
public:
  virtual ~IAPManager() = default;

  ::Event<const std::vector<IAPProduct>&> OnGetItems;
  ::Event<int /*code*/, const std::string& /*message*/> OnGetItemsError;
  ::Event<const std::string& /*product*/, const IAPProductPurchase&> OnBuy;
  ::Event<const std::string& /*product*/, int /*code*/, const std::string& /*message*/> OnBuyError;
  ::Event<const std::vector<IAPPendingPurchase>&> OnGetPendingPurchases;  // Paid for, but not consumed yet.
  ::Event<> OnConsumePurchase;

  virtual void GetItems(const std::vector<std::string>& ids) = 0;
  virtual void GetSubsItems(const std::vector<std::string>& ids) = 0;
  virtual void Buy(const std::string& itemId, const std::string& userId) = 0;
  virtual void BuySubs(const std::string& itemId, const std::string& userId) = 0;
  virtual bool IsBuying(std::string_view itemId) const = 0;  // True while an order for this product is open.
  // Requests the purchases that haven't been consumed yet. Raises OnGetPendingPurchases twice: first for products, then
  // for subscriptions.
  virtual void GetPendingPurchases() = 0;
  virtual void GetPendingSubsPurchases() = 0;
  // Allows the player to buy the product again.
  virtual void ConsumePurchase(const IAPProductPurchase& purchase) = 0;
};

// Communicates with the store on Android devices. The store's responses don't identify the request they belong to, so a
// request for products is only sent after the store has responded to the previous one.
class AndroidIAPManager final : public IAPManager {
public:
  // The store's error codes.
  enum Response {
    BILLING_RESPONSE_RESULT_USER_CANCELED = 1,
    BILLING_RESPONSE_RESULT_SERVICE_UNAVAILABLE,
    BILLING_RESPONSE_RESULT_BILLING_UNAVAILABLE,
    BILLING_RESPONSE_RESULT_ITEM_UNAVAILABLE,
    BILLING_RESPONSE_RESULT_DEVELOPER_ERROR,
    BILLING_RESPONSE_RESULT_ERROR,
    BILLING_RESPONSE_RESULT_ITEM_ALREADY_OWNED,
    BILLING_RESPONSE_RESULT_ITEM_NOT_OWNED,
  };
  static constexpr float QueryTimeout = 30;  // In seconds.

  AndroidIAPManager(Ref<IStorePlugin> store, int pageSize);
  ~AndroidIAPManager() override;

  void GetItems(const std::vector<std::string>& ids) override { QueryProducts(ids, "inapp"); }
  void GetSubsItems(const std::vector<std::string>& ids) override { QueryProducts(ids, "subs"); }
  void Buy(const std::string& itemId, const std::string& userId) override { Buy(itemId, userId, "inapp"); }
  void BuySubs(const std::string& itemId, const std::string& userId) override { Buy(itemId, userId, "subs"); }
  bool IsBuying(std::string_view itemId) const override;
  void GetPendingPurchases() override;
  void GetPendingSubsPurchases() override;
  void ConsumePurchase(const IAPProductPurchase& purchase) override;

private:
  friend class IAPCallbackHandler;
  struct Page {
    std::vector<std::string> Ids;
    std::string Type;
    bool IsLast = false;  // True for the last page of a request.
  };

  struct Order {
    int Number = 0;
    std::string ItemId;
    // Identifies the response to this order, because the store can still respond to an earlier one.
    std::string Payload;
  };

  void QueryProducts(const std::vector<std::string>& ids, const std::string& type);
  void SendNextPage();
  void Buy(const std::string& itemId, const std::string& userId, const std::string& type);

  void OnMessage(const std::string& response);
  void OnGetItemsMessage(JsonView products);
  void OnBuyMessage(JsonView purchase);
  void OnGetPendingPurchasesMessage(JsonView purchases);
  void FailRequest(std::string_view action, int code, const std::string& message);
  void FailOrder(int number, int code, const std::string& message);

  Ref<IStorePlugin> store;
  size_t pageSize;
  Ref<Engine::Component> handler;  // The IAPCallbackHandler.
  std::vector<Order> orders;       // Orders that the store hasn't responded to yet.
  int lastOrderNumber = 0;
  std::deque<Page> productQueryQueue;                       // Pages to request. The first one is already in progress.
  DbDictionary<std::string, IAPProduct> collectedProducts;  // From all pages of the current request so far.
  bool pendingStep = false;                                 // True if the next pending purchases are subscriptions.
};

}  // namespace Lib::Iap
