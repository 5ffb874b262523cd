#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>

namespace Engine {

// A connection that sends and receives text messages. Used for the battle server in real-time matches. None of its
// functions block on network access.
//
// The listener's callbacks run on the socket's own thread, possibly even shortly after the socket was destroyed, so
// they must own everything that they use.
class WebSocket {
public:
  struct Listener {
    std::function<void()> Opened;
    std::function<void(std::string text)> Message;
    std::function<void()> Closed;  // Called exactly once when the connection ends, even if connecting failed.
    // Called for every error. If the error ends the connection, this is called before Closed.
    std::function<void(std::string reason)> Failed;
  };

  WebSocket(std::string url, Listener listener);  // "ws://..." or, with TLS, "wss://...".
  ~WebSocket();

  void ConnectAsync();
  void CloseAsync();
  // Can be called from any thread. If the socket isn't open, the message is lost, and Failed may be called.
  void Send(std::string text);
  // Sends the text at regular intervals while the connection is open, even if the game hangs.
  void SendEvery(std::chrono::milliseconds interval, std::string text);
  bool IsAlive() const;

  class Connection;

private:
  std::shared_ptr<Connection> connection;
};

}  // namespace Engine
