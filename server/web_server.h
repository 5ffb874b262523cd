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
  std::string Path;                           // "/world"
  std::map<std::string, std::string> Fields;  // Of the address and of a form.
  bool CanAcceptGzip = false;
};
WebRequest ReadRequest(std::string_view target, std::string_view form);  // Of "/world?key=a%20b", with a form's fields.

struct WebResponse {
  int Status = 200;
  std::string Body;
  std::string Type = "text/plain; charset=utf-8";
  bool IsGzipped = false;
  std::chrono::milliseconds Delay{0};
  bool ShouldDisconnect = false;  // Closes the connection in the middle of the answer.
};

// One end of a websocket, as the server sees it.
class Connection {
public:
  virtual ~Connection() = default;
  virtual void SendText(std::string text) = 0;
  virtual void Close() = 0;

  std::function<void(std::string text)> Received;
  std::function<void()> Left;
};

// Listens on this machine only. Everything is called from within Run, one thing after the other.
class WebServer {
public:
  explicit WebServer(int port);  // 0 takes any that is free.
  ~WebServer();

  int Port() const;
  void Run();   // Until somebody stops it.
  void Stop();  // From any thread, but never out of a signal's handler.
  void StopOnSignals(std::initializer_list<int> signals);

  std::function<WebResponse(const WebRequest&)> HandleRequest;
  std::function<bool(const WebRequest&, Connection&)> AcceptConnection;  // Until Left is called. False turns it away.

private:
  struct State;
  std::unique_ptr<State> state;
};

}  // namespace Server
