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

// The line to the battle server during a real-time match. What the server says is handed out in its order, before the
// battle moves on: after a pause a battle has to hear all of it before it catches up.
class PvpServerConnection : public Tracked {
public:
  using EventType = PvpServer::Api::PvpServerEvent::EventType;
  using Handler = std::function<void(const PvpServer::Api::PvpServerEvent&)>;

  explicit PvpServerConnection(Session& session);
  ~PvpServerConnection();

  bool IsConnected() const;
  // Earlier handlers are gone. A line that is open closes first.
  void Connect(const std::string& url, Handler onConnect);
  void Disconnect();  // Comes back as a Disconnected event.
  void Perform(const PvpServer::Api::PvpServerAction& action);

  // Several handlers of one type run one after the other.
  Subscription SetHandler(EventType type, Handler handler) { return handlers[type].Add(std::move(handler)); }
  void RemoveHandler(EventType type, Subscription handler) { handlers[type].Remove(handler); }
  void ClearHandler(EventType type) { handlers.erase(type); }
  void ClearAllHandlers() { handlers.clear(); }

private:
  struct Inbox;  // Filled on the socket's thread.

  void HandleEvents();
  void Handle(const PvpServer::Api::PvpServerEvent& event);

  Session& session;
  std::unique_ptr<Engine::WebSocket> socket;
  std::shared_ptr<Inbox> inbox;  // Of the current socket: what an older one still says is heard by nobody.
  std::map<EventType, Event<const PvpServer::Api::PvpServerEvent&>> handlers;
  Ref<ScheduledAction> everyFrame;
};

}  // namespace App::Net
