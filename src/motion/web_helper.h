#pragma once

#include <functional>
#include <string>

#include "engine/system/http.h"

// Simple HTTP requests. If a request fails, the result is an empty string or false.
namespace Quillon::WebHelper {

using Engine::HttpClient, Engine::HttpCall;

// Used to check the internet connection: a page that is always available, and a string near its beginning.
struct ProbePage {
  std::string Url = "http://example.com/";
  std::string Marker = "<title>Example";
};
inline ProbePage Probe;

// Downloads a page and passes its first `length` characters to `done`. Shorter pages are padded with null characters.
// Releasing the returned pointer cancels the request.
std::shared_ptr<const HttpCall> GetHtmlFromUri(HttpClient& http, const std::string& address, size_t length,
                                               std::function<void(const std::string&)> done);
std::shared_ptr<const HttpCall> CheckInternetReachability(HttpClient& http, std::function<void(bool)> done);

}  // namespace Quillon::WebHelper
