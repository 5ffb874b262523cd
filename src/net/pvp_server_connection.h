#pragma once

#include <map>
#include <memory>

#include "base/event.h"
#include "base/ref.h"
#include "common/scheduler.h"
#include "net/pvp_messages.h"

namespace Engine {
class WebSocket;
}

namespace App::Net {

class Session;

// The connection to the battle server during a real-time match. In each frame, all events that have arrived are handled
// in their order, before the battle is updated. So after a pause, the battle knows all of them before it catches up.
class PvpServerConnection : public Tracked {
public:
  using EventType = PvpServer::Api::PvpServerEvent::EventType;
  using Handler = std::function<void(const PvpServer::Api::PvpServerEvent&)>;

  explicit PvpServerConnection(Session& session);
  ~PvpServerConnection();

  bool IsConnected() const;
  // Connects to the battle server, and calls `onConnect` as soon as the connection is open. Removes all handlers first,
  // and closes the old connection if there is one.
  void Connect(const std::string& url, Handler onConnect);
  // Closes the connection, which causes a Disconnected event.
  void Disconnect();
  void Perform(const PvpServer::Api::PvpServerAction& action);  // Sends the action to the server.

  // If there are several handlers for a type, they are called one after the other.
  Subscription SetHandler(EventType type, Handler handler) { return handlers[type].Add(std::move(handler)); }
  void RemoveHandler(EventType type, Subscription handler) { handlers[type].Remove(handler); }
  void ClearHandler(EventType type) { handlers.erase(type); }
  void ClearAllHandlers() { handlers.clear(); }

private:
  struct EventQueue;  // Filled mostly by the socket's thread.

  void HandleEvents();
  void HandleEvent(const PvpServer::Api::PvpServerEvent& event);

  Session& session;
  std::unique_ptr<Engine::WebSocket> socket;
  std::shared_ptr<EventQueue> eventQueue;  // Each socket has its own, so that late events of an old socket are ignored.
  std::map<EventType, Event<const PvpServer::Api::PvpServerEvent&>> handlers;
  Ref<ScheduledAction> updateAction;
};

}  // namespace App::Net
