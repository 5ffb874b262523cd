#include <algorithm>
#include <cctype>

#include "server/web_server.h"

namespace Server {

namespace {

std::string UrlDecode(std::string_view text) {
  std::string out;
  for (size_t i = 0; i < text.size(); i++) {
    auto digit = [&](size_t at) {
      return at < text.size() ? std::string_view("0123456789abcdef").find(char(std::tolower(text[at]))) : text.npos;
    };
    size_t high = digit(i + 1), low = digit(i + 2);
    if (text[i] == '+') {
      out += ' ';
    } else if (text[i] == '%' && high != text.npos && low != text.npos) {
      out += char(high * 16 + low);
      i += 2;
    } else {
      out += text[i];
    }
  }
  return out;
}

void ReadFields(std::string_view text, std::map<std::string, std::string>& fields) {
  while (!text.empty()) {
    std::string_view pair = text.substr(0, text.find('&'));
    text.remove_prefix(std::min(pair.size() + 1, text.size()));
    size_t equals = std::min(pair.find('='), pair.size());
    fields[UrlDecode(pair.substr(0, equals))] = UrlDecode(pair.substr(std::min(equals + 1, pair.size())));
  }
}

}  // namespace

WebRequest ReadRequest(std::string_view target, std::string_view form) {
  size_t query = std::min(target.find('?'), target.size());
  WebRequest request{.Path = UrlDecode(target.substr(0, query))};
  ReadFields(target.substr(std::min(query + 1, target.size())), request.Fields);
  ReadFields(form, request.Fields);
  return request;
}

}  // namespace Server
