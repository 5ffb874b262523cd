#pragma once

#include <string>
#include <string_view>

// Signs texts for the server and checks that the world document is the server's.
struct HmacSHA1 {
  // Base64, 28 characters. Letters outside ASCII count as "?" in both.
  static std::string CreateToken(std::string_view message, std::string_view secret);
};

// Tells whether a text table is the one that the server has.
struct MD5 {
  static std::string Md5Sum(std::string_view text);  // 32 digits, lower case.
};
