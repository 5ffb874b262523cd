#pragma once

#include <string>
#include <string_view>

// Signs texts, such as what the game sends to the server. Battle records are signed with the signature of the world
// document, so that the server notices if the game has used a different one.
struct HmacSHA1 {
  // Returns 28 characters of Base64. Characters outside ASCII count as "?", both in the message and in the secret.
  static std::string CreateToken(std::string_view message, std::string_view secret);
};

// For checksums, such as the one by which the server finds out whether the game has its latest texts.
struct MD5 {
  static std::string Md5Sum(std::string_view text);  // Returns 32 lowercase hex digits.
};
