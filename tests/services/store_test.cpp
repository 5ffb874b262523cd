/*
 * Drives the Android store manager from both sides: the fixture acts as the store plugin and notes
 * outgoing calls, and the tests send JSON answers back as engine messages. The manager's signals
 * go into the same notes, so one string shows how requests, answers and results interleave.
 * Requests that get no usable answer must end after a time limit, so that later ones aren't
 * blocked. The last test uses a fake store that keeps purchases in a folder instead.
 */
#include "../engine/core/world_test.h"
#include "framework/service_locator.h"
#include "services/fake_services.h"
#include "services/iap_manager.h"

using namespace Lib::Iap;

namespace {

// A store that records its calls. The tests send the responses.
struct StoreTest : WorldTest, IStorePlugin, Tracked {
  StoreTest() {
    manager.OnGetItems.Add([](const auto& products) {
      std::string all = "products";
      for (const IAPProduct& product : products) all += "," + product.ProductId;
      Note(all);
    });
    manager.OnGetItemsError.Add([](int code, const std::string&) { Note("no products " + std::to_string(code)); });
    manager.OnBuy.Add([this](const std::string& product, const IAPProductPurchase& purchase) {
      Note("bought " + product);
      // Kept so that a test can inspect the purchase and pass it to ConsumePurchase.
      lastPurchase = purchase;
    });
    manager.OnBuyError.Add([](const std::string& product, int code, const std::string&) {
      Note("no " + product + " " + std::to_string(code));
    });
    manager.OnGetPendingPurchases.Add([](const auto& pending) { Note("pending " + std::to_string(pending.size())); });
  }
  void CallStatic(const std::string& method, const std::vector<std::string>& arguments) override {
    // For getItems, the first argument is a JSON list of ids, and its length is noted to make page
    // sizes visible. Other methods note the argument itself, as in "buy gems".
    size_t count = method == "getItems" ? Json::Parse(arguments[0]).Size() : 0;
    Note(method + " " + (count > 0 ? std::to_string(count) : arguments[0]));
  }
  void Respond(const std::string& answer) { world.Send("IAPCallbackHandlerObject", "onIAPMessage", answer); }
  static std::vector<std::string> Ids(int count) {
    std::vector<std::string> ids;
    for (int i = 0; i < count; i++) ids.push_back("id" + std::to_string(i));
    return ids;
  }

  // The fixture is the plugin that the manager calls. 20 is the largest number of products in one
  // request.
  AndroidIAPManager manager{Ref<IStorePlugin>(this, this), 20};
  IAPProductPurchase lastPurchase;
};

}  // namespace

TEST_F(StoreTest, RequestsProductsInPages) {
  // 45 ids are split into pages of 20, 20 and 5. Each page is requested after the answer to the
  // previous one.
  manager.GetItems(Ids(45));
  manager.GetItems({"second"});  // This request has to wait, because responses don't identify their request.
  EXPECT_EQ(Notes(), "getItems 20");
  Respond(R"~({"status": 0, "action": "get_items", "message": {"a": {"productId": "a", "title": "Gems (Vyx) "}}})~");
  EXPECT_EQ(Notes(), "getItems 20");
  Respond(R"({"status": 0, "action": "get_items", "message": {"b": {"productId": "b"}}})");
  EXPECT_EQ(Notes(), "getItems 5");
  Respond(R"({"status": 0, "action": "get_items", "message": {"c": {"productId": "c"}, "a": {"productId": "a"}}})");
  // Product "a" came in two pages but is reported once. The waiting request is sent before the
  // finished one is reported.
  EXPECT_EQ(Notes(), "getItems 1 products,a,b,c");
  Respond(R"({"status": 0, "action": "get_items", "message": {"d": {"productId": "d"}}})");
  EXPECT_EQ(Notes(), "products,d");
}

TEST_F(StoreTest, FailedPageEndsOnlyItsRequest) {
  manager.GetItems(Ids(45));
  Respond(R"({"status": 0, "action": "get_items", "message": {"a": {"productId": "a"}}})");
  Notes();
  Respond(R"({"status": -1, "action": "get_items", "message": {"errorCode": 3, "message": "closed"}})");
  // The failure drops product "a" from the first page, and the third page is never requested.
  EXPECT_EQ(Notes(), "no products 3");
  manager.GetItems({"x"});
  Respond(R"({"status": 0, "action": "get_items", "message": [1]})");  // An invalid response.
  EXPECT_EQ(Notes(), "getItems 1 no products 6");
  manager.GetItems({"x"});
  // Without an answer, the request ends within these 31 seconds with code 2. The unreadable answer
  // above gave code 6 instead.
  for (int i = 0; i < 31; i++) Frames(1, 1);
  EXPECT_EQ(Notes(), "getItems 1 no products 2");
  manager.GetItems({"x"});
  EXPECT_EQ(Notes(), "getItems 1");
}

TEST_F(StoreTest, KeepsPurchaseDataUnchanged) {
  Respond(
      R"({"status":0,"action":"buy","message":{"signature":"SIG","purchaseData":"{\"orderId\":\"O1\",\"productId\":\"vyx_android_1\",\"purchaseToken\":\"tok-1\"}","orderId":"O1"}})");
  // The product id is read from inside purchaseData, because the message has no such field of its
  // own.
  EXPECT_EQ(Notes(), "bought vyx_android_1");
  // The outer quotes and the escapes are kept exactly as received. A signature matches just the
  // text that was signed, so parsing and rewriting the data could invalidate it.
  EXPECT_EQ(lastPurchase.PurchaseData,
            R"("{\"orderId\":\"O1\",\"productId\":\"vyx_android_1\",\"purchaseToken\":\"tok-1\"}")");
  EXPECT_EQ(lastPurchase.ValidationData, "SIG");
  manager.ConsumePurchase(lastPurchase);
  EXPECT_EQ(Notes(), "consumePurchase tok-1");
}

TEST_F(StoreTest, EveryPurchaseEnds) {
  // Builds a successful answer for "gems" with the given developerPayload, which tells the manager
  // which purchase is confirmed.
  auto confirmPurchase = [this](const std::string& payload) {
    Respond(
        R"({"status":0,"action":"buy","message":{"purchaseData":"{\"productId\":\"gems\",\"purchaseToken\":\"t\",\"developerPayload\":\")" +
        payload + R"(\"}"}})");
  };
  manager.Buy("gems", "first");
  world.Focus(true);  // The player returns from the store's window. The response can still take some time.
  for (int i = 0; i < 119; i++) Frames(1, 1);
  EXPECT_EQ(Notes(), "buy gems");
  EXPECT_TRUE(manager.IsBuying("gems"));
  // 119 seconds weren't enough to give up. After 122 seconds, the purchase ends with code 2.
  for (int i = 0; i < 3; i++) Frames(1, 1);
  EXPECT_EQ(Notes(), "no gems 2");

  manager.Buy("gems", "second");
  confirmPurchase("first:0");  // The first purchase still counts, and the second one is still in progress.
  EXPECT_EQ(Notes(), "buy gems bought gems");
  EXPECT_TRUE(manager.IsBuying("gems"));
  // This error carries no payload, and it ends the purchase that is still in progress.
  Respond(R"({"status": -1, "action": "buy", "message": {"errorCode": 1}})");
  EXPECT_FALSE(manager.IsBuying("gems"));
  manager.Buy("gems", "third");
  Respond(R"({"status": 0, "action": "bu)");  // Incomplete, so the game can't assign it to a request.
  for (int i = 0; i < 125; i++) Frames(1, 1);
  // Silence alone gave code 2 above. Here an unreadable answer arrived while the purchase was
  // open, so it ends with code 6.
  EXPECT_EQ(Notes(), "no gems 1 buy gems no gems 6");
}

TEST_F(StoreTest, ReportsPendingPurchasesBeforeSubscriptions) {
  manager.GetPendingPurchases();
  // The first item's purchaseData is cut off. It is skipped without losing the second item, so one
  // purchase is pending.
  Respond(
      R"({"status": 0, "action": "get_purchases", "message": {"items": [{"purchaseData": "{\"prod"}, {"purchaseData": "{\"productId\":\"a\"}"}]}})");
  Respond(R"({"status": 0, "action": "get_purchases", "message": {"items": []}})");
  EXPECT_EQ(Notes(), "getPurchases inapp pending 1 getPurchases subs pending 0");
}

// Purchases stay in the folder until they are consumed, even if the program ends.
TEST_F(WorldTest, FakeStoreRemembersPurchases) {
  using Kelvar::AGame;
  Engine::Object::New("Game")->Add<AGame>();
  // The process id keeps test runs that happen at the same time out of each other's folders.
  auto folder = std::filesystem::temp_directory_path() / ("vyx_store_" + std::to_string(getpid()));
  // Each Buy takes the next answer. "cancelled" leads to code 1, and the empty object to a
  // successful purchase.
  auto fakes = App::FakeServices::Start(
      Json::Parse(R"({"IStore.buy": ["pending", {"error": "out of order"}, "cancelled", {}]})"), folder);
  std::string log;
  fakes->Log = [&](const std::string& line) { log += line; };
  AndroidIAPManager manager(AGame::Service<IStorePlugin>(), 20);
  IAPProductPurchase purchase;
  manager.OnBuy.Add([](const std::string& product, const auto&) { Note("bought " + product); });
  manager.OnBuyError.Add([](const auto&, int code, const auto&) { Note("not bought " + std::to_string(code)); });
  manager.OnGetPendingPurchases.Add([&](const auto& pending) {
    Note("pending " + std::to_string(pending.size()));
    // The signal is also sent for the empty list of subscriptions, where front() would be invalid.
    if (!pending.empty()) purchase = pending.front().Purchase;
  });
  for (int i = 0; i < 4; i++) {
    manager.Buy("vyx_android_1", "secret");
    Frames(1);
  }
  EXPECT_EQ(Notes(), "not bought 6 not bought 1 bought vyx_android_1");
  // The payload passed to Buy must not appear in the log.
  EXPECT_EQ(log.find("secret"), std::string::npos) << log;
  manager.GetPendingPurchases();
  // Two requests are made one after the other, for products and for subscriptions, and each answer
  // takes a frame.
  Frames(2);
  // Two purchases are stored although OnBuy reported one, so a purchase can be found here that was
  // never announced.
  EXPECT_EQ(Notes(), "pending 2 pending 0");
  manager.ConsumePurchase(purchase);
  Frames(1);
  manager.GetPendingPurchases();
  Frames(2);
  EXPECT_EQ(Notes(), "pending 1 pending 0");
  std::filesystem::remove_all(folder);
}
