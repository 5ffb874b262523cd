/*
 * Simulates the store of an Android device, including the purchases that wait to be consumed.
 * CallStatic passes a plugin call to FakeServices, Respond turns the scripted response into a
 * result, and SendResult sends it to the game as a JSON message. All purchases are in one list:
 * buying adds to it, getPurchases reads it, and consumePurchase removes from it by token. If a
 * folder is set, the list is also written to a file and so outlives the program.
 */
#include <map>

#include <fmt/format.h>

#include "engine/core/world.h"
#include "engine/system/clock.h"
#include "engine/system/data_folder.h"
#include "services/fake_service.h"
#include "services/iap_manager.h"

namespace App {

namespace {

struct CatalogueItem {
  const char* Id;
  const char* Title;
  const char* Price;
  // Applies to the rows that name no type. Only the subscription at the end of the catalogue
  // overrides it.
  const char* Type = "inapp";
};
constexpr CatalogueItem Catalogue[] = {
    {"vyx_android_0", "Monthly Gems", "€1.00"},
    {"vyx_android_1", "111 Gems", "€2.00"},
    {"vyx_android_2", "245 Gems", "€3.00"},
    {"vyx_android_3", "540 Gems", "€4.00"},
    {"vyx_android_4", "1220 Gems", "€5.00"},
    {"vyx_android_5", "3450 Gems", "€6.00"},
    {"vyx_android_6", "8100 Gems", "€7.00"},
    {"vyx_android_dungeon_ticket_0099", "1 tickets", "€0.99"},
    {"vyx_android_dungeon_ticket_0399", "3 tickets", "€1.99"},
    {"vyx_android_offerpack1_0199", "Chest Offer", "€0.99"},
    {"vyx_android_400gems_009", "400 Gems", "€0.99"},
    {"vyx_android_convertpack7_0999", "Blacksmith Pack", "€0.00"},
    {"vyx_android_special_ball", "Spider Pack", "€0.00"},
    {"vyx_android_vip_pack_0499", "Monthly Gems", "€4.99"},
    {"vyx_android_vip_0499", "Vip Subscription", "€9.99", "subs"},
};

// Builds an object whose keys are the product IDs, so "vyx_android_1" leads to the entry titled
// "111 Gems". Products from a script replace this object as a whole.
Json CatalogueAsJson() {
  Json products = Json::Object();
  for (const CatalogueItem& item : Catalogue) {
    products.Set(item.Id, Json::Object({{"productId", item.Id},
                                        {"title", item.Title},
                                        {"description", "Sample description"},
                                        {"price", item.Price},
                                        {"price_amount_micros", 873575},
                                        {"price_currency_code", "EUR"},
                                        {"type", item.Type}}));
  }
  return products;
}

// A fake version of the device's store. Every purchase succeeds, unless the script defines another response:
//
//   "IStore.buy": "cancelled"
//   "IStore.buy": {"error": "out of order"}
//   "IStore.buy": "pending"            The player pays, but the game only finds out the next time it starts.
//   "IStore.getItems": {"answer": {}}  The products to sell instead of those in the catalogue.
//
// Like a real store, the fake remembers purchases until the game consumes them.
class FakeStore final : public FakeService<Lib::Iap::IStorePlugin> {
  static constexpr auto File = "store_double.json";

  void CallStatic(const std::string& method, const std::vector<std::string>& arguments) override {
    // The log gets the masked arguments, while Respond gets the real ones. The lambda captures
    // copies, because the response arrives after this call has returned.
    fakes->Call(
        "IStore." + method, LoggedArguments(method, arguments),
        [=, this](JsonView response, const std::string& error) { Respond(method, arguments, response, error); });
  }

  // Masks the player's key at the beginning of a purchase's payload, because it gives access to the account.
  static Json LoggedArguments(const std::string& method, std::vector<std::string> arguments) {
    if (method == "buy") {
      std::string& payload = arguments[1];
      // Without a colon, find returns the largest size_t, and min cuts it to the length of the
      // payload. So "k1:offer" is logged as "<key>:offer", and "k1" as "<key>".
      size_t keyLength = std::min(payload.find(':'), payload.size());
      payload.replace(0, keyLength, "<key>");
    }
    Json list = Json::List();
    for (const std::string& argument : arguments) list.Add(argument);
    return list;
  }

  void Respond(const std::string& method, const std::vector<std::string>& arguments, JsonView response,
               const std::string& error) {
    // Translates the plugin's method names into the action names used in the messages. The lookup
    // with at() throws for a method that isn't listed, so a new method needs an entry here as well
    // as a branch below.
    static const std::map<std::string, std::string> actions = {{"getItems", "get_items"},
                                                               {"buy", "buy"},
                                                               {"getPurchases", "get_purchases"},
                                                               {"consumePurchase", "consume_purchase"}};
    using enum Lib::Iap::AndroidIAPManager::Response;
    constexpr int succeeded = 0, failed = -1;
    const std::string& action = actions.at(method);
    std::string scriptedResult = response.IsText() ? response.Text() : "";
    // Cancellations and errors are handled before the methods are told apart, so a script can use
    // them for all four. Neither changes the stored purchases.
    if (scriptedResult == "cancelled") {
      Json cancellation = Error(BILLING_RESPONSE_RESULT_USER_CANCELED, "The player has cancelled the purchase");
      return SendResult(action, failed, std::move(cancellation));
    }
    if (!error.empty()) return SendResult(action, failed, Error(BILLING_RESPONSE_RESULT_ERROR, error));

    if (method == "getItems") {
      // An unscripted call has no object as its response and gets the catalogue. An empty object
      // counts as an answer and leaves the shop without products.
      SendResult(action, succeeded, response.IsObject() ? Json(response) : CatalogueAsJson());
    } else if (method == "getPurchases") {
      // The product list ("inapp") also contains the subscriptions, so the subscription list stays empty.
      Json purchases = arguments[0] == "inapp" ? PendingPurchases() : Json::List();
      SendResult(action, succeeded, Json::Object({{"items", std::move(purchases)}}));
    } else if (method == "consumePurchase") {
      SendResult(action, succeeded, Consume(arguments[0]));
    } else {
      // The purchase is stored before the script's "pending" is considered. In that case no
      // message is sent, but a later getPurchases finds the purchase.
      Json purchase = MakePurchase(arguments[0], arguments[1]);
      if (scriptedResult != "pending") SendResult(action, succeeded, std::move(purchase));
    }
  }

  static Json Error(int code, const std::string& message) {
    return Json::Object({{"errorCode", code}, {"message", message}});
  }
  // Wraps the result in the envelope that the game's handler receives, for example {"status": 0,
  // "action": "buy", "message": {...}}. Failures have the status -1 and an error object as the
  // message.
  static void SendResult(const std::string& action, int status, Json message) {
    Json response = Json::Object({{"status", status}, {"action", action}, {"message", std::move(message)}});
    Engine::World::Current().Send("IAPCallbackHandlerObject", "onIAPMessage", response.Write());
  }

  Json MakePurchase(const std::string& product, const std::string& payload) {
    // The counter separates purchases made in the same millisecond: order-1000-1 and order-1000-2.
    // It starts again with each new store, where the time makes the difference.
    std::string order = fmt::format("order-{}-{}", Engine::Clock::UtcMilliseconds(), ++orderCount);
    Json data = Json::Object({{"packageName", "vyx"},
                              {"orderId", order},
                              {"productId", product},
                              {"developerPayload", payload},
                              {"purchaseTime", Engine::Clock::UtcMilliseconds()},
                              {"purchaseState", 0},
                              {"purchaseToken", "token-" + order}});
    // The purchase data is a JSON text inside the JSON object, which is why Consume has to parse
    // it again to reach the token.
    Json purchase = Json::Object({{"signature", ""}, {"purchaseData", data.Write()}, {"orderId", order}});
    Json purchases = PendingPurchases();
    purchases.Add(purchase);
    SavePurchases(purchases);
    return purchase;
  }
  // Keeps the purchases whose token is different. An unknown token changes nothing and is still
  // answered with success.
  Json Consume(const std::string& token) {
    Json remainingPurchases = Json::List();
    for (auto [index, purchase] : PendingPurchases()) {
      if (Json::Parse(purchase["purchaseData"].Text())["purchaseToken"].Text() != token)
        remainingPurchases.Add(Json(purchase));
    }
    SavePurchases(remainingPurchases);
    return Json::Object();
  }
  // The file takes precedence over the copy in memory. The copy is used if there is no folder or
  // nothing could be read from it, as before the first purchase.
  Json PendingPurchases() const {
    std::optional<std::string> text =
        fakes->Folder.empty() ? std::nullopt : Engine::DataFolder(fakes->Folder).Read(File);
    return text ? Json::Parse(*text, File) : cachedPurchases;
  }
  // Replaces the whole list, so callers must pass the complete one and not just what has changed.
  void SavePurchases(const Json& purchases) {
    cachedPurchases = purchases;
    if (!fakes->Folder.empty()) Engine::DataFolder(fakes->Folder).WritePrivate(File, purchases.Write());
  }

  int orderCount = 0;
  // Starts as an empty list rather than null, so that getPurchases returns a list even before the
  // first purchase.
  Json cachedPurchases = Json::List();
};

}  // namespace

// FakeStore is visible only inside this file, so FakeServices::Start adds it through this
// function.
void AddFakeStore(Engine::Object& services) { services.Add<FakeStore>(); }

}  // namespace App
