#pragma once

#include <string>

#include "base/fields.h"

namespace Server {

// The receipt of a purchase, which the store has given to the player's device.
struct Receipt {
  std::string ProductId;
  std::string OrderId;
  std::string PurchaseToken;
  int PurchaseState = 0;  // 0 if the purchase has been paid for.
  bool AutoRenewing = false;
  FIELDS(Named("productId", ProductId), Named("orderId", OrderId), Named("purchaseToken", PurchaseToken),
         Named("purchaseState", PurchaseState), Named("autoRenewing", AutoRenewing))

  bool IsTest() const;  // True for the test product of the store, whose purchases all have the same order number.

  static bool IsStoreKey(const std::string& text);  // Returns whether the text is a public key in Base64.

  // Reads the receipt that the store has issued. Throws an Error if this isn't a paid purchase. If there is a
  // `storeKey`, the store must have signed the purchase.
  static Receipt Read(const std::string& purchaseData, const std::string& signature, const std::string& storeKey);
};

}  // namespace Server
