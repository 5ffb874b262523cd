/*
 * Turns the purchase data that a device sends into a checked Receipt. Receipt::Read unwraps the
 * JSON, verifies the signature if there is a store key, and then rejects receipts that are
 * incomplete, too long or unpaid. The key and the signature both arrive as Base64 and are decoded
 * by the same helper.
 */
#include "server/receipts.h"

#include <openssl/evp.h>
#include <openssl/x509.h>

#include <memory>
#include <vector>

#include "server/max_length.h"

namespace Server {

namespace {

std::vector<unsigned char> FromBase64(const std::string& text) {
  std::vector<unsigned char> bytes(text.size());
  int size = EVP_DecodeBlock(bytes.data(), reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
  // The size includes the padding, and is negative if the text isn't Base64.
  int padding = 0;
  if (text.ends_with("==")) padding = 2;
  else if (text.ends_with("=")) padding = 1;
  // For example, "TQ==" decodes to 3 bytes, 2 of them for the padding, so 1 remains. An error
  // gives -1, which is below any padding, so the result is empty.
  bytes.resize(size < padding ? 0 : size_t(size - padding));
  return bytes;
}

std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> ReadPublicKey(const std::string& storeKey) {
  std::vector<unsigned char> key = FromBase64(storeKey);
  // d2i_PUBKEY moves the pointer that it is given. It returns null if the bytes aren't a public
  // key, which IsStoreKey relies on.
  const unsigned char* start = key.data();
  return {d2i_PUBKEY(nullptr, &start, long(key.size())), EVP_PKEY_free};
}

bool IsSignatureValid(const std::string& purchase, const std::string& signature, const std::string& storeKey) {
  std::vector<unsigned char> signatureBytes = FromBase64(signature);
  auto publicKey = ReadPublicKey(storeKey);
  std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> digest(EVP_MD_CTX_new(), EVP_MD_CTX_free);
  // Errors can also be reported as negative numbers, which would count as true without the
  // comparisons with 1.
  return EVP_DigestVerifyInit(digest.get(), nullptr, EVP_sha1(), nullptr, publicKey.get()) == 1 &&
         EVP_DigestVerify(digest.get(), signatureBytes.data(), signatureBytes.size(),
                          reinterpret_cast<const unsigned char*>(purchase.data()), purchase.size()) == 1;
}

}  // namespace

bool Receipt::IsStoreKey(const std::string& text) { return ReadPublicKey(text) != nullptr; }

bool Receipt::IsTest() const { return OrderId.find("android.test.purchased") != OrderId.npos; }

Receipt Receipt::Read(const std::string& purchaseData, const std::string& signature, const std::string& storeKey) {
  // Some devices send the store's JSON as is, others send it as a JSON string.
  Json data = Json::Parse(purchaseData, "purchase data");
  // The signature covers this exact text, so it is checked against that and not against JSON
  // written anew from `data`.
  std::string purchase = data.IsText() ? data.Text() : purchaseData;
  if (data.IsText()) data = Json::Parse(purchase, "purchase data");
  if (!storeKey.empty() && !IsSignatureValid(purchase, signature, storeKey))
    throw Error("The signature of the purchase doesn't match --storeKey");
  Receipt receipt = ReadRecord<Receipt>(data);
  bool isTooLong = receipt.OrderId.size() > MaxLength::OrderId || receipt.PurchaseToken.size() > MaxLength::StoreToken;
  bool isPaid = receipt.PurchaseState == 0;
  if (receipt.ProductId.empty() || receipt.OrderId.empty() || isTooLong || !isPaid)
    throw Error("The purchase is incomplete or hasn't been paid");
  return receipt;
}

}  // namespace Server
