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

// The connection to the battle server during a real-time match. Every frame, all received events are handled in order
// before the battle is updated, so that no event is missing when the battle catches up after a pause.
class PvpServerConnection : public Tracked {
public:
  using EventType = PvpServer::Api::PvpServerEvent::EventType;
  using Handler = std::function<void(const PvpServer::Api::PvpServerEvent&)>;

  explicit PvpServerConnection(Session& session);
  ~PvpServerConnection();

  bool IsConnected() const;
  // Connects to the battle server, and calls `onConnect` when the connection is open. Before that, closes the old
  // connection, if any, and removes all handlers.
  void Connect(const std::string& url, Handler onConnect);
  // Closes the connection, which raises a Disconnected event.
  void Disconnect();
  void Perform(const PvpServer::Api::PvpServerAction& action);  // Sends the action to the server.

  // Adds a handler, which is called after the existing handlers for the same type.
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
  std::shared_ptr<EventQueue> eventQueue;  // Each socket has its own, so that late events from an old one are ignored.
  std::map<EventType, Event<const PvpServer::Api::PvpServerEvent&>> handlers;
  Ref<ScheduledAction> updateAction;
};

}  // namespace App::Net
