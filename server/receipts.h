#pragma once

#include <string>

#include "base/fields.h"

namespace Server {

// What the store says about one purchase, as the player's device passes it on.
struct Receipt {
  std::string ProductId;
  std::string OrderId;
  std::string PurchaseToken;
  int PurchaseState = 0;  // 0 is paid.
  bool AutoRenewing = false;
  FIELDS(Named("productId", ProductId), Named("orderId", OrderId), Named("purchaseToken", PurchaseToken),
         Named("purchaseState", PurchaseState), Named("autoRenewing", AutoRenewing))

  bool IsTest() const;  // From a store that only pretends: all its purchases have the same order.

  static bool IsStoreKey(const std::string& text);  // A public key, in Base64.

  // With a `storeKey`, a purchase must carry that store's signature. An Error for what isn't a paid purchase.
  static Receipt Read(const std::string& purchaseData, const std::string& signature, const std::string& storeKey);
};

}  // namespace Server
