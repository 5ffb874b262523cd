#pragma once

#include <string>
#include <string_view>

// Signs strings with a secret key, for example the requests that the game sends to the server. For battle records, the
// secret is derived from the signature of the world document, which contains the game data. So the server notices if
// the game has used different data.
struct HmacSHA1 {
  // Returns 28 characters of Base64. Characters outside ASCII count as "?", both in the message and in the secret.
  static std::string CreateToken(std::string_view message, std::string_view secret);
};

// Computes checksums. For example, the server compares a checksum to find out whether the game has the latest texts.
struct MD5 {
  static std::string Md5Sum(std::string_view text);  // Returns 32 lowercase hex digits.
};
