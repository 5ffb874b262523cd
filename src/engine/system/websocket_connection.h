#pragma once

// The implementation of websocket.h. The connections with and without TLS are compiled in separate files, because each
// takes a long time to compile.

#include <atomic>
#include <boost/asio/connect.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/ssl.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <deque>
#include <optional>
#include <thread>

#include "engine/system/url.h"
#include "engine/system/websocket.h"

namespace Engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
using beast::error_code;
using tcp = asio::ip::tcp;

// The time limit for connecting, for each handshake and for closing. An open connection is also closed if nothing is
// received for this long.
inline constexpr auto SocketTimeout = std::chrono::seconds(10);
inline constexpr size_t MaxMessageSize = 1 << 20;

// Everything runs on the connection's own thread, which keeps this object alive until the thread ends. The public
// functions can be called from other threads.
class WebSocket::Connection : public std::enable_shared_from_this<Connection> {
public:
  explicit Connection(Listener listener) : listener(std::move(listener)) {}
  virtual ~Connection() = default;

  void Open() {
    if (isStarted.exchange(true)) return;
    asio::post(ioContext, [this] { Connect(); });
    // The thread is detached, because a DNS lookup may block it for a while after its owner was destroyed.
    std::thread([self = shared_from_this()] { self->ioContext.run(); }).detach();
  }
  void Close() {
    asio::post(ioContext, [this] {
      if (!isOver) CloseGracefully();
    });
  }
  void Send(std::string text) {
    asio::post(ioContext, [this, text = std::move(text)]() mutable {
      if (!isAlive) return ReportError("The socket isn't open");
      outgoing.push_back(std::move(text));
      if (outgoing.size() == 1) Write();
    });
  }
  void SendEvery(std::chrono::milliseconds interval, std::string text) {
    asio::post(ioContext, [this, interval, text = std::move(text)] {
      timer.expires_after(interval);
      timer.async_wait([this, interval, text](error_code error) {
        if (error || !isAlive) return;
        Send(text);
        SendEvery(interval, text);
      });
    });
  }
  void Abandon() {
    asio::post(ioContext, [this] { CloseNow(); });
  }

  std::atomic<bool> isAlive = false;

protected:
  virtual void Connect() = 0;
  virtual void Write() = 0;
  virtual void CloseGracefully() = 0;
  virtual void CloseNow() = 0;

  // If a callback throws, the exception is reported to `Failed`, and the connection stays open.
  template <class Call, class... Args>
  void Notify(const Call& call, Args&&... args) {
    try {
      if (call) call(std::forward<Args>(args)...);
    } catch (const std::exception& error) {
      if (static_cast<const void*>(&call) != &listener.Failed) ReportError(error.what());
    }
  }
  void ReportError(const std::string& reason) { Notify(listener.Failed, reason); }
  void End(error_code reason) {
    if (std::exchange(isOver, true)) return;
    isAlive = false;
    timer.cancel();
    if (reason && reason != beast::websocket::error::closed && reason != asio::error::operation_aborted)
      ReportError(reason.message());
    Notify(listener.Closed);
  }

  asio::io_context ioContext{1};
  asio::steady_timer timer{ioContext};
  Listener listener;
  std::deque<std::string> outgoing;  // Messages to send. The first one is being written.
  bool isOver = false;

private:
  std::atomic<bool> isStarted = false;
};

template <class Stream>
class StreamConnection final : public WebSocket::Connection {
public:
  StreamConnection(Url address, WebSocket::Listener listener)
      : Connection(std::move(listener)), url(std::move(address)) {}

private:
  using Socket = beast::websocket::stream<Stream, false>;  // Without compression, because the messages are short.
  static constexpr bool isSecure = !std::is_same_v<Stream, beast::tcp_stream>;

  auto MakeStream() {
    if constexpr (isSecure) {
      tlsContext.emplace(asio::ssl::context::tls_client);
      tlsContext->set_default_verify_paths();
      tlsContext->set_verify_mode(asio::ssl::verify_peer);
      return Socket(ioContext, *tlsContext);
    } else {
      return Socket(ioContext);
    }
  }

  // Returns a handler that runs `next` on success and ends the connection on error.
  template <class Next>
  auto OnSuccess(Next next) {
    return [this, next](error_code error, auto&&...) {
      if (error || isOver) End(error);
      else next();
    };
  }

  void Connect() override {
    std::string host = url.Host.starts_with('[') ? url.Host.substr(1, url.Host.size() - 2) : url.Host;
    resolver.async_resolve(host, url.Port, [this](error_code error, const auto& addresses) {
      if (error || isOver) return End(error);
      LowestLayer().expires_after(SocketTimeout);
      LowestLayer().async_connect(addresses, OnSuccess([this] { HandshakeTls(); }));
    });
  }
  void HandshakeTls() {
    LowestLayer().socket().set_option(tcp::no_delay(true));
    if constexpr (isSecure) {
      auto& layer = socket.next_layer();
      SSL_set_tlsext_host_name(layer.native_handle(), url.Host.c_str());
      layer.set_verify_callback(asio::ssl::host_name_verification(url.Host));
      layer.async_handshake(asio::ssl::stream_base::client, OnSuccess([this] { HandshakeWebSocket(); }));
    } else {
      HandshakeWebSocket();
    }
  }
  void HandshakeWebSocket() {
    LowestLayer().expires_never();  // From now on, the websocket's own timeout applies.
    constexpr bool sendsPings = true;
    socket.set_option(beast::websocket::stream_base::timeout{SocketTimeout, SocketTimeout, sendsPings});
    socket.read_message_max(MaxMessageSize);
    socket.async_handshake(url.Host + ":" + url.Port, url.Path, OnSuccess([this] {
                             isAlive = true;
                             Notify(listener.Opened);
                             Read();
                           }));
  }
  void Read() {
    socket.async_read(incoming, OnSuccess([this] {
                        std::string text = beast::buffers_to_string(incoming.data());
                        incoming.clear();
                        Notify(listener.Message, std::move(text));
                        Read();
                      }));
  }
  void Write() override {
    socket.async_write(asio::buffer(outgoing.front()), OnSuccess([this] {
                         outgoing.pop_front();
                         if (!outgoing.empty()) Write();
                       }));
  }
  void CloseGracefully() override {
    if (!isAlive.exchange(false)) return CloseNow();
    socket.async_close(beast::websocket::close_code::normal, [this](error_code error) { End(error); });
  }
  void CloseNow() override {
    resolver.cancel();
    LowestLayer().close();
    End({});
  }
  beast::tcp_stream& LowestLayer() { return beast::get_lowest_layer(socket); }

  Url url;
  std::optional<asio::ssl::context> tlsContext;
  tcp::resolver resolver{ioContext};
  Socket socket = MakeStream();
  beast::flat_buffer incoming;
};

std::shared_ptr<WebSocket::Connection> MakeSecureConnection(Url url, WebSocket::Listener listener);

}  // namespace Engine
