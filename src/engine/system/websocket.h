#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace Engine {

// A connection that carries texts both ways, as the battle server of real-time matches speaks it. All calls return
// at once. The listener is called on the socket's own thread, possibly once more while the socket is being dropped:
// it must own what it uses.
class WebSocket {
public:
  struct Listener {
    std::function<void()> Opened;
    std::function<void(std::string text)> Message;
    std::function<void()> Closed;                 // Once, however it ended; also when it never opened.
    std::function<void(std::string why)> Failed;  // Comes before Closed.
  };

  WebSocket(std::string url, Listener listener);  // "ws://..." or, with TLS, "wss://...".
  ~WebSocket();

  void ConnectAsync();
  void CloseAsync();
  void Send(std::string text);  // From any thread; on a socket that isn't open it only fails.
  // As long as it's open, whatever the game does.
  void SendEvery(std::chrono::milliseconds interval, std::string text);
  bool IsAlive() const;

  class Connection;

private:
  std::shared_ptr<Connection> connection;
};

}  // namespace Engine
