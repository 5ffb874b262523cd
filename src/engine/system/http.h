#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

// A request to a web server: a POST if it has a form, otherwise a GET.
struct HttpRequest {
  using Pairs = std::vector<std::pair<std::string, std::string>>;
  std::string Url;
  Pairs Form;  // Sent URL-encoded, in this order.
  Pairs Headers;

  // Set this if it is safe for the server to receive the request twice. Only idempotent requests reuse open
  // connections, because a request is sent again on a new connection if the server has just closed the old one.
  bool IsIdempotent = false;

  int MinBytesPerSecond = 1;  // The request times out if it is slower than this for HttpClient::TimeoutSeconds.
};

// A request that was started, and its response. The request is cancelled when the last pointer to it is released.
struct HttpCall {
  bool IsDone = false;
  bool HasFailed = false;    // No complete response was received. A status of 400 or above doesn't count as a failure.
  bool HasTimedOut = false;  // It failed because the server didn't respond or was too slow.
  int Status = 0;            // As sent by the server, even if it is a non-standard status such as 904.
  std::string Body;          // As received: compressed data isn't decompressed.
  std::string Error;         // A readable message, including for status 400 and above. Empty on success.
  float Progress = 0;        // From 0 to 1. Stays 0 during the download if the server doesn't send the length.
};

// Sends requests to web servers. Only idempotent requests are ever retried automatically.
class HttpClient {
public:
  using Callback = std::function<void(const HttpCall&)>;
  static constexpr size_t MaxBodySize = 128 << 20;  // In bytes. Longer responses fail.

  HttpClient();
  ~HttpClient();

  std::shared_ptr<const HttpCall> Start(HttpRequest request, Callback callback = {});
  void Update();  // Call this once per frame. Runs the callbacks of finished requests and doesn't catch exceptions.

  bool IsPlainHttpAllowed = true;  // Allows addresses without TLS.
  int TimeoutSeconds = 30;         // A request fails if it can't connect, or receives too little data, for this long.

private:
  struct Transfer;
  struct State;
  std::unique_ptr<State> state;
};

}  // namespace Engine
