#include <algorithm>
#include <cctype>

#include "server/web_server.h"

namespace Server {

namespace {

std::string UrlDecode(std::string_view text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); i++) {
    auto hexDigitAt = [&](size_t index) {
      return index < text.size() ? std::string_view("0123456789abcdef").find(char(std::tolower(text[index])))
                                 : text.npos;
    };
    size_t high = hexDigitAt(i + 1), low = hexDigitAt(i + 2);
    if (text[i] == '+') {
      decoded += ' ';
    } else if (text[i] == '%' && high != text.npos && low != text.npos) {
      decoded += char(high * 16 + low);
      i += 2;
    } else {
      decoded += text[i];
    }
  }
  return decoded;
}

void ParseFields(std::string_view text, std::map<std::string, std::string>& fields) {
  while (!text.empty()) {
    std::string_view pair = text.substr(0, text.find('&'));
    text.remove_prefix(std::min(pair.size() + 1, text.size()));
    size_t equals = std::min(pair.find('='), pair.size());
    fields[UrlDecode(pair.substr(0, equals))] = UrlDecode(pair.substr(std::min(equals + 1, pair.size())));
  }
}

}  // namespace

WebRequest ParseRequest(std::string_view target, std::string_view form) {
  size_t query = std::min(target.find('?'), target.size());
  WebRequest request{.Path = UrlDecode(target.substr(0, query))};
  ParseFields(target.substr(std::min(query + 1, target.size())), request.Fields);
  ParseFields(form, request.Fields);
  return request;
}

}  // namespace Server
