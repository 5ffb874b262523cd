/*
 * Connects the game to the battle server of a match and delivers the server's events to handlers.
 * The socket's callbacks put events into a queue protected by a mutex, and a scheduled action
 * takes them out and runs the handlers, so handlers never run inside a socket callback. Every
 * Connect that opens a socket also creates a new queue, which keeps late events of an old socket
 * away from the new match. Connect also clears the handlers of the previous match.
 */
#include "net/pvp_server_connection.h"

#include <deque>
#include <mutex>

#include "base/logging.h"
#include "data/globals.h"
#include "engine/system/url.h"
#include "engine/system/websocket.h"
#include "net/battle_address.h"
#include "net/session.h"

namespace App::Net {

using namespace PvpServer::Api;

// Shared by the connection and the socket's callbacks, so it lives as long as either of them needs
// it.
struct PvpServerConnection::EventQueue {
  std::mutex mutex;
  std::deque<PvpServerEvent> events;

  void Add(PvpServerEvent event) {
    std::lock_guard lock(mutex);
    events.push_back(std::move(event));
  }
  // The lock is released before the event is handled, so a handler can take its time without
  // blocking the socket's thread.
  std::optional<PvpServerEvent> TakeFirst() {
    std::lock_guard lock(mutex);
    if (events.empty()) return std::nullopt;
    PvpServerEvent first = std::move(events.front());
    events.pop_front();
    return first;
  }
};

std::string BattleAddress(const std::string& url, const std::string& server) {
  // A url that starts with "/" is a path on the game server, so the server's address is put in
  // front of it.
  Engine::Url address = Engine::Url::Parse(url.starts_with("/") ? server + url : url);
  // The match is encrypted only if the connection to the game server is, too.
  bool isSecure = server.starts_with("https://") && (address.Scheme == "wss" || address.Scheme == "https");
  return (isSecure ? "wss://" : "ws://") + address.Host + ":" + address.Port + address.Path;
}

PvpServerConnection::PvpServerConnection(Session& session)
    : session(session), eventQueue(std::make_shared<EventQueue>()) {
  // The action captures `this`, so the destructor has to remove it before the connection is gone.
  updateAction = &session.Services.Scheduler.Add([this](int64_t) { HandleEvents(); });
}

PvpServerConnection::~PvpServerConnection() { session.Services.Scheduler.Remove(updateAction); }

bool PvpServerConnection::IsConnected() const { return socket && socket->IsAlive(); }

void PvpServerConnection::Connect(const std::string& url, Handler onConnect) {
  if (IsConnected()) {
    // Close the old connection first, and call this function again as soon as it is closed.
    socket->CloseAsync();
    // [=] copies the url and the handler, because the references passed to Connect may be invalid
    // by the time the socket has closed.
    SetHandler(EventType::Disconnected, [=, this](const PvpServerEvent&) { Connect(url, onConnect); });
    return;
  }
  // Also removes the Disconnected handler that may be calling this function right now, which is
  // why HandleEvent runs a copy. Handlers set before this point are lost, even if the connection
  // was postponed, but onConnect is kept.
  handlers.clear();
  SetHandler(EventType::Connected, [=, this](const PvpServerEvent& event) {
    // Uses 1000 ms until the game data is available. The std::max below turns an interval of zero
    // or less into 1 ms.
    int pingInterval = session.Data ? session.Data->Globals.SyncPvpPingTimeout : 1000;
    socket->SendEvery(std::chrono::milliseconds(std::max(pingInterval, 1)),
                      PvpServerAction{PvpServerAction::ActionType::Ping}.Serialize());
    if (onConnect) onConnect(event);
  });
  SetHandler(EventType::Error, [this](const PvpServerEvent& event) {
    // If the message isn't text, the dialog opens with an empty one.
    JsonView message = event.Payload["message"];
    constexpr int noErrorCode = -1;
    session.Services.Shell.OpenMessage("PVP SERVER ERROR", message.IsText() ? message.Text() : "", noErrorCode,
                                       /*onConfirmed*/ {}, "STR_OK");
  });

  // The socket's thread only adds events to the queue. HandleEvents passes them to the handlers in the next frame.
  eventQueue = std::make_shared<EventQueue>();
  // The callbacks capture the queue and not `this`, so they stay valid after the connection is
  // destroyed or has switched to another queue. The default name is looked up here, so the
  // socket's thread doesn't have to use the Shell.
  Engine::WebSocket::Listener listener{
      .Opened = [eventQueue = eventQueue] { eventQueue->Add({EventType::Connected}); },
      .Message =
          [eventQueue = eventQueue,
           defaultName = session.Services.Shell.GetText("STR_NEWCOMER")](const std::string& text) {
            eventQueue->Add(PvpServerEvent::Deserialize(ReplaceDefaultNames(text, defaultName)));
          },
      .Closed = [eventQueue = eventQueue] { eventQueue->Add({EventType::Disconnected}); }};
  try {
    socket = std::make_unique<Engine::WebSocket>(BattleAddress(url, session.Services.ServerController.Url),
                                                 std::move(listener));
    socket->ConnectAsync();
  } catch (const Error& error) {
    Dbg::Logging::Get("net").Error(error.what());
    socket.reset();
    // Reports the failure as an ordinary disconnection. It goes through the queue, so a handler
    // that the caller sets right after Connect still receives it.
    eventQueue->Add({EventType::Disconnected});
  }
}

void PvpServerConnection::Disconnect() {
  // Keeps the socket object, so that its Closed callback can still report the disconnection.
  if (socket) socket->CloseAsync();
}

void PvpServerConnection::Perform(const PvpServerAction& action) {
  // Only checks that a socket exists, not that it is connected.
  if (!socket) throw Error("Can't send \"" + std::string(NameOf(action.Type)) + "\": there is no match");
  socket->Send(action.Serialize());
}

void PvpServerConnection::HandleEvents() {
  // If a handler opens a new connection, its events are handled in the next frame.
  std::shared_ptr<EventQueue> queue = eventQueue;
  // Stops when the queue is empty or when a handler has replaced it through Connect. Events left
  // in the old queue are then dropped.
  while (queue == eventQueue) {
    auto event = queue->TakeFirst();
    if (!event) return;
    HandleEvent(*event);
  }
}

void PvpServerConnection::HandleEvent(const PvpServerEvent& event) {
  auto entry = handlers.find(event.Type);
  // Events without a handler are ignored.
  if (entry == handlers.end()) return;
  auto handlersOfType = entry->second;  // A copy, because a handler may clear `handlers`.
  try {
    handlersOfType(event);
  } catch (const std::exception& error) {  // An unexpected message must not interrupt the frame.
    Dbg::Logging::Get("net").Error("Can't handle the match event " + std::string(NameOf(event.Type)) + ": " +
                                   error.what());
  }
}

}  // namespace App::Net
