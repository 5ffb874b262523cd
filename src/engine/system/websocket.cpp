/*
 * Chooses a connection with or without TLS by the scheme, then forwards each call to it. The
 * connection posts the work to its own thread.
 */
#include "engine/system/websocket.h"

#include "engine/system/websocket_connection.h"

namespace Engine {

WebSocket::WebSocket(std::string text, Listener listener) {
  Url url = Url::Parse(text);
  if (url.Scheme == "wss") connection = MakeSecureConnection(std::move(url), std::move(listener));
  else connection = std::make_shared<StreamConnection<beast::tcp_stream>>(std::move(url), std::move(listener));
}

// Abandon doesn't wait. Once opened, the connection is kept alive by its thread's own reference
// until that thread ends.
WebSocket::~WebSocket() { connection->Abandon(); }

void WebSocket::ConnectAsync() { connection->Open(); }
void WebSocket::CloseAsync() { connection->Close(); }
void WebSocket::Send(std::string text) { connection->Send(std::move(text)); }
void WebSocket::SendEvery(std::chrono::milliseconds interval, std::string text) {
  connection->SendEvery(interval, std::move(text));
}
bool WebSocket::IsAlive() const { return connection->isAlive; }

}  // namespace Engine
