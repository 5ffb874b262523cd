/*
 * Splits, encodes and decodes URLs. Parsing and decoding are left to curl, while both encoders
 * share one loop and differ only in the test that tells which bytes may stay.
 */
#include "engine/system/url.h"

#include <curl/curl.h>

#include <algorithm>
#include <cctype>
#include <memory>

#include "base/error.h"

namespace Engine {

namespace {

template <class Test>
std::string EncodeUnless(std::string_view text, Test isAllowed) {
  static const char* digits = "0123456789ABCDEF";
  std::string encoded;
  encoded.reserve(text.size() + text.size() / 4);
  // Works on bytes, so a UTF-8 "é" (0xC3 0xA9) becomes "%C3%A9". The type must be unsigned, or the
  // shift below would give a negative index.
  for (unsigned char c : text) {
    if (isAllowed(c)) encoded += char(c);
    else encoded.append({'%', digits[c >> 4], digits[c & 15]});
  }
  return encoded;
}

bool IsUnreserved(unsigned char c) {
  // isalnum depends on the locale, so bytes outside ASCII are ruled out first.
  return c < 0x80 && (std::isalnum(c) || c == '-' || c == '.' || c == '_' || c == '~');
}

}  // namespace

Url Url::Parse(std::string_view text) {
  std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> handle(curl_url(), &curl_url_cleanup);
  // The flag also allows the ws and wss schemes.
  CURLUcode result = curl_url_set(handle.get(), CURLUPART_URL, std::string(text).c_str(), CURLU_NON_SUPPORT_SCHEME);
  if (result != CURLUE_OK) throw Error("invalid address \"" + std::string(text) + "\": " + curl_url_strerror(result));
  // Returns an empty string for a part that the address lacks, which the query and port steps
  // below rely on.
  auto getPart = [&](CURLUPart part) {
    char* value = nullptr;
    if (curl_url_get(handle.get(), part, &value, 0) != CURLUE_OK) return std::string();
    std::string copy = value;
    curl_free(value);
    return copy;
  };
  Url url{getPart(CURLUPART_SCHEME), getPart(CURLUPART_HOST), getPart(CURLUPART_PORT), getPart(CURLUPART_PATH)};
  if (std::string query = getPart(CURLUPART_QUERY); !query.empty()) url.Path += "?" + query;
  if (url.Port.empty()) url.Port = url.Scheme == "https" || url.Scheme == "wss" ? "443" : "80";
  return url;
}

std::string UrlEncode(std::string_view text) { return EncodeUnless(text, IsUnreserved); }

std::string UrlDecode(std::string_view text) {
  std::string escaped(text);
  // Must come before unescaping: "a+b%2Bc" becomes "a b+c", but in the other order the encoded
  // plus would also turn into a space.
  std::ranges::replace(escaped, '+', ' ');
  int length = 0;
  std::unique_ptr<char, decltype(&curl_free)> plain(
      curl_easy_unescape(nullptr, escaped.c_str(), int(escaped.size()), &length), curl_free);
  return plain ? std::string(plain.get(), size_t(length)) : "";
}

std::string CleanUrl(std::string_view url) {
  return EncodeUnless(url, [](unsigned char c) {
    // "%" is kept, so existing escapes aren't encoded twice.
    return c > 0x20 && c < 0x7F && std::string_view("\"<>\\^`{|}").find(char(c)) == std::string_view::npos;
  });
}

}  // namespace Engine
