/*
 * Fetches the start of a web page asynchronously and builds the connection check on top of it. The
 * callback runs after the request ends, so it owns copies of `length` and `done`.
 */
#include "motion/web_helper.h"

namespace Quillon::WebHelper {

std::shared_ptr<const HttpCall> GetHtmlFromUri(HttpClient& http, const std::string& address, size_t length,
                                               std::function<void(const std::string&)> done) {
  return http.Start({.Url = address}, [length, done = std::move(done)](const HttpCall& call) {
    std::string text;
    if (!call.HasFailed && call.Status >= 200 && call.Status < 299) {
      text = call.Body.substr(0, length);
      text.resize(length);  // Pads shorter pages with null characters.
    }
    done(text);
  });
}

std::shared_ptr<const HttpCall> CheckInternetReachability(HttpClient& http, std::function<void(bool)> done) {
  // A marker that ends after the 80th character isn't found.
  return GetHtmlFromUri(http, Probe.Url, 80, [done = std::move(done)](const std::string& pageStart) {
    done(pageStart.find(Probe.Marker) != pageStart.npos);
  });
}

}  // namespace Quillon::WebHelper
