/*
 * Instantiates the TLS variant of StreamConnection here, so that websocket.cpp only needs the
 * function's declaration.
 */
#include "engine/system/websocket_connection.h"

namespace Engine {

std::shared_ptr<WebSocket::Connection> MakeSecureConnection(Url url, WebSocket::Listener listener) {
  return std::make_shared<StreamConnection<beast::ssl_stream<beast::tcp_stream>>>(std::move(url), std::move(listener));
}

}  // namespace Engine
