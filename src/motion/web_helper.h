#pragma once

#include <functional>
#include <string>

#include "engine/system/http.h"

// Short looks at the web. What can't be had is an empty text, and no internet.
namespace Quillon::WebHelper {

using Engine::HttpClient, Engine::HttpCall;

// A page that is always there, and what it says near its beginning.
struct ProbePage {
  std::string Url = "http://example.com/";
  std::string Marker = "<title>Example";
};
inline ProbePage Probe;

// The first `length` characters of a page; a shorter one is filled up with zeros. It goes on as long as somebody holds
// it.
std::shared_ptr<const HttpCall> GetHtmlFromUri(HttpClient& http, const std::string& address, size_t length,
                                               std::function<void(const std::string&)> done);
std::shared_ptr<const HttpCall> CheckInternetReachability(HttpClient& http, std::function<void(bool)> done);

}  // namespace Quillon::WebHelper
