#pragma once

#include <chrono>
#include <functional>
#include <initializer_list>
#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace Server {

struct WebRequest {
  std::string Method;
  std::string Path;                           // For example "/world".
  std::map<std::string, std::string> Fields;  // The parameters of the URL's query and of a submitted form.
  bool CanAcceptGzip = false;
};
// `target` is the path with the query, such as "/world?key=a%20b".
WebRequest ParseRequest(std::string_view target, std::string_view form);

struct WebResponse {
  int Status = 200;
  std::string Body;
  std::string Type = "text/plain; charset=utf-8";
  bool IsGzipped = false;
  std::chrono::milliseconds Delay{0};
  bool ShouldDisconnect = false;  // Closes the connection in the middle of the response, to test how the game reacts.
};

// A websocket connection to a player.
class Connection {
public:
  virtual ~Connection() = default;
  virtual void SendText(std::string text) = 0;
  virtual void Close() = 0;

  std::function<void(std::string text)> OnMessage;
  std::function<void()> OnDisconnect;
};

// A web server that only accepts connections from this machine. It calls all handlers from within Run, one at a time.
class WebServer {
public:
  explicit WebServer(int port);  // 0 for any free port.
  ~WebServer();

  int Port() const;
  void Run();   // Handles requests until Stop is called.
  void Stop();  // Can be called from any thread, but not from a signal handler.
  void StopOnSignals(std::initializer_list<int> signals);

  std::function<WebResponse(const WebRequest&)> HandleRequest;
  // The connection is valid until OnDisconnect is called. Return false to reject it.
  std::function<bool(const WebRequest&, Connection&)> AcceptConnection;

private:
  struct State;
  std::unique_ptr<State> state;
};

}  // namespace Server
