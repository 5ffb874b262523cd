#include "services/iap_manager.h"

#include <fmt/format.h>

#include <algorithm>

#include "data/user.h"
#include "engine/core/coroutine.h"
#include "engine/core/object.h"
#include "engine/system/clock.h"
#include "engine/system/log.h"
#include "services/service_timeout.h"
#include "ui/game.h"
#include "ui/ui_manager.h"

namespace Lib::Iap {

namespace {

constexpr std::string_view ItemsAction = "get_items", BuyAction = "buy", PurchasesAction = "get_purchases",
                           ConsumeAction = "consume_purchase";

// The part of the store's purchase data that the game needs.
struct IAPProductPurchaseData {
  std::string ProductId;
  std::string PurchaseToken;
  std::string Payload;
  FIELDS(Named("productId", ProductId), Named("purchaseToken", PurchaseToken), Named("developerPayload", Payload))

  static IAPProductPurchaseData Parse(const IAPProductPurchase& purchase) {
    // The store sends either a JSON object or a string that contains one.
    Json data = Json::Parse(purchase.PurchaseData, "purchase data");
    return ReadRecord<IAPProductPurchaseData>(data.IsText() ? Json::Parse(data.RawText(), "purchase data") : data);
  }
};

// Returns "100 Gems" for "100 Gems (Vyx)".
std::string WithoutSuffix(std::string_view title) {
  size_t bracket = title.find('(');
  if (bracket == title.npos) return std::string(title);
  std::string_view name = title.substr(0, bracket);
  constexpr auto blanks = " \t";
  size_t first = name.find_first_not_of(blanks), last = name.find_last_not_of(blanks);
  return first == name.npos ? "" : std::string(name.substr(first, last + 1 - first));
}

IAPProductPurchase ReadPurchase(JsonView json) {
  auto textOrEmpty = [&](std::string_view name) { return json[name].IsNull() ? "" : json[name].Text(); };
  return {textOrEmpty("signature"), json["purchaseData"].Write(), textOrEmpty("orderId")};
}

}  // namespace

// Receives the store's responses. Reports an error if the store doesn't respond to a request for products.
class IAPCallbackHandler final : public Engine::Component {
public:
  AndroidIAPManager* Manager = nullptr;
  CALLABLE(onIAPMessage)

  void onIAPMessage(const std::string& payload) { Manager->OnMessage(payload); }

  void StartTimeout(std::string_view action, float seconds) {
    Engine::CancelCalls(*this, action);
    Engine::CallLater(
        this, seconds,
        [this, action] {
          Manager->FailRequest(action, AndroidIAPManager::BILLING_RESPONSE_RESULT_SERVICE_UNAVAILABLE,
                               "The store doesn't respond");
        },
        action);
  }
  void CancelTimeout(std::string_view action) { Engine::CancelCalls(*this, action); }
};

static IAPCallbackHandler& CallbackHandler(const Ref<Engine::Component>& handler) {
  return static_cast<IAPCallbackHandler&>(*handler);
}

AndroidIAPManager::AndroidIAPManager(Ref<IStorePlugin> store, int pageSize) : store(store), pageSize(size_t(pageSize)) {
  Ref<Engine::Object> object = Engine::Object::New("IAPCallbackHandlerObject");
  object->Keep();
  Ref<IAPCallbackHandler> callbackHandler = object->Add<IAPCallbackHandler>();
  callbackHandler->Manager = this;
  handler = callbackHandler;
}

AndroidIAPManager::~AndroidIAPManager() {
  if (handler) handler->Owner()->DestroyNow();
}

void AndroidIAPManager::QueryProducts(const std::vector<std::string>& ids, const std::string& type) {
  bool isIdle = productQueryQueue.empty();
  for (size_t begin = 0; begin < ids.size(); begin += pageSize) {
    size_t end = std::min(begin + pageSize, ids.size());
    Page page = {.Type = type, .IsLast = end == ids.size()};
    for (size_t i = begin; i < end; i++) page.Ids.push_back(ids[i]);
    productQueryQueue.push_back(std::move(page));
  }
  if (isIdle) SendNextPage();
}

void AndroidIAPManager::SendNextPage() {
  if (productQueryQueue.empty()) return;
  CallbackHandler(handler).StartTimeout(ItemsAction, QueryTimeout);
  Json ids = Json::List();
  for (const std::string& id : productQueryQueue.front().Ids) ids.Add(id);
  store->CallStatic("getItems", {ids.Write(), std::string(productQueryQueue.front().Type)});
}

void AndroidIAPManager::Buy(const std::string& itemId, const std::string& userId, const std::string& type) {
  std::string payload = fmt::format("{}:{}", userId, Engine::Clock::UtcSeconds());
  orders.push_back({++lastOrderNumber, itemId, payload});
  Engine::CallLater(handler, App::ServiceTimeout::MaxSeconds, [this, number = lastOrderNumber] {
    FailOrder(number, BILLING_RESPONSE_RESULT_SERVICE_UNAVAILABLE, "The store doesn't respond");
  });
  store->CallStatic("buy", {itemId, payload, type});
}

bool AndroidIAPManager::IsBuying(std::string_view itemId) const {
  return std::ranges::find(orders, itemId, &Order::ItemId) != orders.end();
}

void AndroidIAPManager::GetPendingPurchases() { store->CallStatic("getPurchases", {"inapp"}); }
void AndroidIAPManager::GetPendingSubsPurchases() { store->CallStatic("getPurchases", {"subs"}); }
void AndroidIAPManager::ConsumePurchase(const IAPProductPurchase& purchase) {
  store->CallStatic("consumePurchase", {IAPProductPurchaseData::Parse(purchase).PurchaseToken});
}

// If a response can't be read, its "action" determines what fails: the current request for products or the latest
// order. If even the action can't be read, both fail.
void AndroidIAPManager::OnMessage(const std::string& response) {
  std::string action;
  try {
    Json message = Json::Parse(response, "the store's response");
    action = message["action"].Text();
    JsonView body = message["message"];
    if (message["status"].Int() != 0)
      return FailRequest(action, body["errorCode"].Int(), body["message"].IsNull() ? "" : body["message"].Text());
    if (action == ItemsAction) OnGetItemsMessage(body);
    else if (action == BuyAction) OnBuyMessage(body);
    else if (action == PurchasesAction) OnGetPendingPurchasesMessage(body);
    else if (action == ConsumeAction) OnConsumePurchase();
  } catch (const JsonError& error) {
    Engine::Log(Engine::Severity::Error, error.what());
    for (std::string_view requestAction : {ItemsAction, BuyAction}) {
      if (action.empty() || action == requestAction)
        FailRequest(requestAction, BILLING_RESPONSE_RESULT_ERROR, error.what());
    }
  }
}

// The store's error messages don't identify the order that failed. Assume that it is the latest one, because the player
// is waiting for it.
void AndroidIAPManager::FailRequest(std::string_view action, int code, const std::string& message) {
  if (action == BuyAction && !orders.empty()) return FailOrder(orders.back().Number, code, message);
  if (action != ItemsAction || productQueryQueue.empty()) return;
  CallbackHandler(handler).CancelTimeout(action);
  // Skip all remaining pages of the failed request.
  while (!productQueryQueue.front().IsLast) productQueryQueue.pop_front();
  productQueryQueue.pop_front();
  collectedProducts = {};
  SendNextPage();  // Before the event, because its handlers may add another request, which would then be sent twice.
  OnGetItemsError(code, message);
}

void AndroidIAPManager::FailOrder(int number, int code, const std::string& message) {
  auto order = std::ranges::find(orders, number, &Order::Number);
  if (order == orders.end()) return;
  std::string item = order->ItemId;
  orders.erase(order);
  OnBuyError(item, code, message);
}

void AndroidIAPManager::OnGetItemsMessage(JsonView products) {
  // Read the whole page before storing anything, because an invalid product throws an exception.
  std::vector<std::pair<std::string, IAPProduct>> page;
  for (auto [id, json] : products) page.emplace_back(id, ReadRecord<IAPProduct>(json));
  for (auto& [id, product] : page) {
    product.Title = WithoutSuffix(product.Title);
    collectedProducts.Set(id, product);
  }
  CallbackHandler(handler).CancelTimeout(ItemsAction);
  if (productQueryQueue.empty()) return;  // The request has already timed out.
  bool isComplete = productQueryQueue.front().IsLast;
  productQueryQueue.pop_front();
  std::vector<IAPProduct> receivedProducts;
  if (isComplete) {
    for (const auto& [id, product] : std::exchange(collectedProducts, {})) receivedProducts.push_back(product);
  }
  SendNextPage();  // Before the event, because its handlers may add another request, which would then be sent twice.
  if (isComplete) OnGetItems(receivedProducts);
}

void AndroidIAPManager::OnBuyMessage(JsonView message) {
  IAPProductPurchase purchase = ReadPurchase(message);
  auto data = IAPProductPurchaseData::Parse(purchase);
  auto order = std::ranges::find_if(orders, [&](const Order& candidate) {
    if (candidate.ItemId != data.ProductId) return false;
    return data.Payload.empty() || data.Payload == candidate.Payload;  // Not all responses contain the payload.
  });
  if (order != orders.end()) orders.erase(order);
  Ref<Lib::Ui::UiManager> ui = Lib::Ui::UiManager::Current();
  const std::string& subscriptionToken = ui && ui->Context.User ? App::Player().Profile.SubscriptionToken : "";
  // Don't report a subscription that is already in the player's profile.
  if (subscriptionToken.empty() || subscriptionToken != data.PurchaseToken) OnBuy(data.ProductId, purchase);
}

void AndroidIAPManager::OnGetPendingPurchasesMessage(JsonView purchases) {
  std::vector<IAPPendingPurchase> pending;
  for (auto [index, item] : purchases["items"]) {
    // A purchase that can't be read is logged and skipped, so that the others still count.
    Engine::RunGuarded("a pending purchase", [&] {
      IAPProductPurchase purchase = ReadPurchase(item);
      pending.push_back({IAPProductPurchaseData::Parse(purchase).ProductId, purchase});
    });
  }
  OnGetPendingPurchases(pending);
  // The first response contains products. Request the subscriptions next.
  pendingStep = !pendingStep;
  if (pendingStep) GetPendingSubsPurchases();
}

}  // namespace Lib::Iap
