#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

// What is asked of a web server: a GET, or a POST when it carries a form.
struct HttpRequest {
  using Pairs = std::vector<std::pair<std::string, std::string>>;
  std::string Url;
  Pairs Form;  // Goes out URL-encoded, in this order.
  Pairs Headers;

  // Whether it does no harm if the server receives the request twice. Only such a request uses a connection that is still
  // open from an earlier one: if the server has just closed that connection, the request is sent again on a new one.
  bool IsIdempotent = false;
};

// One exchange with a web server. It goes on only as long as somebody holds it.
struct HttpCall {
  bool IsDone = false;
  bool HasFailed = false;  // No answer came. An answer of status 400 or above is an answer.
  int Status = 0;          // As the server sent it: 904 is as good as 404.
  std::string Body;        // Its bytes as they came; a packed body stays packed.
  std::string Error;       // Readable; empty when all went well.
  float Progress = 0;      // From 0 to 1, as far as the server tells the length.
};

// Sends requests to web servers. Only idempotent requests are ever sent again automatically.
class HttpClient {
public:
  using Done = std::function<void(const HttpCall&)>;

  HttpClient();
  ~HttpClient();

  std::shared_ptr<const HttpCall> Start(HttpRequest request, Done done = {});
  void Update();  // Once a frame; the only place where calls end. What a `done` throws comes out here.

  bool IsPlainHttpAllowed = true;  // Addresses without TLS.
  int TimeoutSeconds = 30;         // How long a server may keep still.

private:
  struct Transfer;
  struct State;
  std::unique_ptr<State> state;
};

}  // namespace Engine
