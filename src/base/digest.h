#pragma once

#include <string>
#include <string_view>

// Signs strings with a secret key, for example the game's requests to the server. For battle records, the key is
// derived from the signature of the world document, so the server notices if the game used a different game database.
struct HmacSHA1 {
  // Returns 28 characters of Base64. Non-ASCII characters are treated as "?", both in the message and in the secret.
  static std::string CreateToken(std::string_view message, std::string_view secret);
};

// Computes checksums. For example, the server uses them to check whether the game has the latest texts.
struct MD5 {
  static std::string Md5Sum(std::string_view text);  // Returns 32 lowercase hex digits.
};
