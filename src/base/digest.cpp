#include "base/digest.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <algorithm>

namespace {

bool IsAscii(char c) { return uint8_t(c) < 0x80; }

// Replaces each non-ASCII character with one question mark, even if the character consists of several bytes.
std::string ToAscii(std::string_view text) {
  std::string ascii;
  ascii.reserve(text.size());
  for (char c : text) {
    bool isContinuationByte = (uint8_t(c) & 0xC0) == 0x80;
    if (IsAscii(c)) ascii += c;
    else if (!isContinuationByte) ascii += '?';
  }
  return ascii;
}

}  // namespace

std::string HmacSHA1::CreateToken(std::string_view message, std::string_view secret) {
  // If `message` isn't pure ASCII, it is converted. This string then holds the result, and `message` refers to it.
  std::string asciiMessage;
  if (!std::ranges::all_of(message, IsAscii)) message = asciiMessage = ToAscii(message);
  std::string key = ToAscii(secret);
  unsigned char digest[20];
  HMAC(EVP_sha1(), key.data(), int(key.size()), reinterpret_cast<const unsigned char*>(message.data()), message.size(),
       digest, nullptr);
  std::string base64(28, ' ');  // 20 bytes are 28 characters in Base64.
  EVP_EncodeBlock(reinterpret_cast<unsigned char*>(base64.data()), digest, sizeof digest);
  return base64;
}

std::string MD5::Md5Sum(std::string_view text) {
  unsigned char digest[16];
  EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_md5(), nullptr);
  std::string hex;
  for (unsigned char byte : digest) {
    hex += "0123456789abcdef"[byte >> 4];
    hex += "0123456789abcdef"[byte & 15];
  }
  return hex;
}
