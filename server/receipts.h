#pragma once

#include <string>

#include "base/fields.h"

namespace Server {

// A purchase receipt that the store issued to the player's device.
struct Receipt {
  std::string ProductId;
  std::string OrderId;
  std::string PurchaseToken;
  int PurchaseState = 0;  // 0 if the purchase has been paid for.
  bool AutoRenewing = false;
  FIELDS(Named("productId", ProductId), Named("orderId", OrderId), Named("purchaseToken", PurchaseToken),
         Named("purchaseState", PurchaseState), Named("autoRenewing", AutoRenewing))

  bool IsTest() const;  // True for the store's test product, whose purchases all have the same order number.

  static bool IsStoreKey(const std::string& text);  // Returns whether the text is a public key in Base64.

  // Reads a receipt. Throws an Error if it is incomplete or the purchase hasn't been paid for. If `storeKey` isn't
  // empty, also throws an Error if the store hasn't signed the purchase.
  static Receipt Read(const std::string& purchaseData, const std::string& signature, const std::string& storeKey);
};

}  // namespace Server
