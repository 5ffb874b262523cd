#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "base/fields.h"
#include "engine/core/component_class.h"
#include "framework/service_locator.h"

// Purchases for money: the way to the store of the device and back.
namespace Lib::Iap {

// Something that the store sells.
struct IAPProduct {
  std::string ProductId;
  std::string Title;
  std::string Description;
  std::string PriceCurrencyCode;    // "EUR"
  std::string LocalizedPrice;       // As the player reads it: "€1.00".
  std::string PriceInMicropennies;  // In millionths of the currency.
  std::string Type;                 // "inapp" or "subs".
  FIELDS(Named("productId", ProductId), Named("title", Title), Named("description", Description),
         Named("price_currency_code", PriceCurrencyCode), Named("price", LocalizedPrice),
         Named("price_amount_micros", PriceInMicropennies), Named("type", Type))
};

// What the store confirms about a purchase. Both go on to the game's server as they came.
struct IAPProductPurchase {
  std::string ValidationData;  // The store's signature.
  std::string PurchaseData;    // JSON, as it stood in the store's answer.
  std::string OrderId;
};

struct IAPPendingPurchase {
  std::string ProductId;
  IAPProductPurchase Purchase;
};

// The store's own part on the device. Whoever brings one registers it in AGame; without it there is nothing to buy.
// Each answer is a text to the operation "onIAPMessage" of the object "IAPCallbackHandlerObject".
class IStorePlugin {
public:
  virtual ~IStorePlugin() = default;
  // "getItems" (ids as a JSON list, type), "buy" (id, payload, type), "getPurchases" (type), "consumePurchase" (token).
  virtual void CallStatic(const std::string& method, const std::vector<std::string>& arguments) = 0;
};

inline bool HasStore() { return bool(Kelvar::AGame::Service<IStorePlugin>()); }  // Else nothing is offered for money.

// Asks the store, and says what it answers.
class IAPManager : public Tracked {
public:
  virtual ~IAPManager() = default;

  ::Event<const std::vector<IAPProduct>&> OnGetItems;
  ::Event<int /*code*/, const std::string& /*message*/> OnGetItemsError;
  ::Event<const std::string& /*product*/, const IAPProductPurchase&> OnBuy;
  ::Event<const std::string& /*product*/, int /*code*/, const std::string& /*message*/> OnBuyError;
  ::Event<const std::vector<IAPPendingPurchase>&> OnGetPendingPurchases;  // Paid for, but never consumed.
  ::Event<> OnConsumePurchase;

  virtual void GetItems(const std::vector<std::string>& ids) = 0;
  virtual void GetSubsItems(const std::vector<std::string>& ids) = 0;
  virtual void Buy(const std::string& itemId, const std::string& userId) = 0;
  virtual void BuySubs(const std::string& itemId, const std::string& userId) = 0;
  virtual bool IsBuying(std::string_view itemId) const = 0;  // The store has been asked, and hasn't said yes or no.
  virtual void GetPendingPurchases() = 0;                    // Subscriptions come in a second answer.
  virtual void GetPendingSubsPurchases() = 0;
  virtual void ConsumePurchase(const IAPProductPurchase& purchase) = 0;  // It can be bought again.
};

// Speaks with the store of Android devices, whose answers don't say which question they belong to. So a question for
// products waits until the one before it is answered.
class AndroidIAPManager final : public IAPManager {
public:
  // Codes of the store.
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
  static constexpr float QueryTimeout = 30;  // Seconds.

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
    bool IsLast = false;  // Of its question.
  };

  struct Order {
    int Number = 0;
    std::string ItemId;
    std::string Payload;  // By which its answer is known: one to an earlier order may come now.
  };

  void QueryProducts(const std::vector<std::string>& ids, const std::string& type);
  void SendPage();
  void Buy(const std::string& itemId, const std::string& userId, const std::string& type);

  void OnMessage(const std::string& answer);
  void OnGetItemsMessage(JsonView products);
  void OnBuyMessage(JsonView purchase);
  void OnGetPendingPurchasesMessage(JsonView purchases);
  void Fail(std::string_view action, int code, const std::string& message);
  void FailOrder(int number, int code, const std::string& message);

  Ref<IStorePlugin> store;
  size_t pageSize;
  Ref<Engine::Component> handler;
  std::vector<Order> orders;  // The store hasn't answered them.
  int lastOrder = 0;
  std::deque<Page> productQueryQueue;                       // The first one is with the store.
  DbDictionary<std::string, IAPProduct> collectedProducts;  // Of the pages so far.
  bool pendingStep = false;                                 // The next answer is that for subscriptions.
};

}  // namespace Lib::Iap
