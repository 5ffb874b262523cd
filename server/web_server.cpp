/*
 * Serves HTTP and websocket connections with coroutines that share one `io_context`. `Listen`
 * accepts connections and starts a `Serve` coroutine for each, which answers requests in turn
 * until the client or an error ends the connection. If a request asks for a websocket and
 * `AcceptConnection` agrees, the socket moves to a `SocketConnection`, which passes incoming
 * messages to its handlers and queues outgoing ones. Handlers run on the thread that called `Run`,
 * so one that blocks holds up every connection.
 */
#include "server/web_server.h"

#include <boost/asio.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>
#include <optional>

#include "base/error.h"
#include "base/logging.h"
#include "server/request_log.h"

namespace Server {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::awaitable;
using asio::use_awaitable;
using tcp = asio::ip::tcp;

namespace {

constexpr size_t MaxBodySize = 1 << 20;      // The record of a long battle takes about 15 kB.
constexpr size_t MaxMessageSize = 64 << 10;  // For messages in a real-time match.
constexpr size_t MaxUnsentBytes = 1 << 20;   // Clients with more unread data are disconnected.
constexpr auto RequestTimeout = std::chrono::seconds(30);
constexpr auto IdleTimeout = std::chrono::seconds(10);  // During a match, the game sends a ping every second.

// The body is parsed as form fields only for POST requests.
WebRequest ToWebRequest(const http::request<http::string_body>& httpRequest) {
  bool isForm = httpRequest.method() == http::verb::post;
  WebRequest webRequest = ParseRequest(httpRequest.target(), isForm ? httpRequest.body() : std::string_view());
  webRequest.Method = httpRequest.method_string();
  webRequest.CanAcceptGzip =
      std::string_view(httpRequest[http::field::accept_encoding]).find("gzip") != std::string_view::npos;
  return webRequest;
}

// Must be owned by a `shared_ptr`, because reading, writing and closing each hold a reference
// until they are done. A websocket stream allows one write at a time, so messages wait in a queue
// whose front is the one being written.
class SocketConnection : public Connection, public std::enable_shared_from_this<SocketConnection> {
public:
  explicit SocketConnection(tcp::socket socket) : socket(std::move(socket)) {}

  awaitable<void> ReadMessages(http::request<http::string_body> request) {
    beast::error_code error;
    auto self = shared_from_this();  // Keeps this object alive while messages can arrive.
    // The first value limits the handshake, the second the time without data. `false` means that
    // the server sends no pings of its own, so a silent client is dropped.
    socket.set_option(beast::websocket::stream_base::timeout{IdleTimeout, IdleTimeout, false});
    co_await socket.async_accept(request, asio::redirect_error(use_awaitable, error));
    socket.read_message_max(MaxMessageSize);
    isOpen = !error;
    if (!unsentMessages.empty()) WriteNextMessage();  // These were sent before the connection was open.
    while (!error) {
      beast::flat_buffer message;
      co_await socket.async_read(message, asio::redirect_error(use_awaitable, error));
      if (!error && OnMessage) OnMessage(beast::buffers_to_string(message.data()));
    }
    isOpen = false;
    // Also reached when the handshake fails, so the owner learns of the end in this case too.
    if (OnDisconnect) OnDisconnect();
    // Release what the handlers keep alive, even if this object lives on until its last message has been written.
    OnMessage = nullptr;
    OnDisconnect = nullptr;
  }
  void SendText(std::string text) override {
    unsentBytes += text.size();
    unsentMessages.push_back(std::move(text));
    if (unsentBytes > MaxUnsentBytes) {
      beast::error_code ignored;
      // Closes the TCP socket without a websocket goodbye, which a client that doesn't read
      // wouldn't receive. The pending read then fails, and `ReadMessages` reports the disconnect.
      socket.next_layer().close(ignored);
      return;
    }
    // If there are more messages, one of them is being written, and the others follow automatically.
    if (isOpen && unsentMessages.size() == 1) WriteNextMessage();
  }
  void Close() override {
    // The exchange prevents a second close, and no new writes start from `SendText` after it.
    if (std::exchange(isOpen, false))
      socket.async_close(beast::websocket::close_code::normal, [self = shared_from_this()](beast::error_code) {});
  }

private:
  // Needs a message in the queue and no write in progress. The text must stay in the queue until
  // the handler runs, because the buffer only refers to it. Adding to the end of a deque doesn't
  // move it.
  void WriteNextMessage() {
    socket.async_write(asio::buffer(unsentMessages.front()),
                       [self = shared_from_this()](beast::error_code error, size_t) {
                         // Has to come before `pop_front`, which destroys the text whose size is
                         // needed.
                         self->unsentBytes -= self->unsentMessages.front().size();
                         self->unsentMessages.pop_front();
                         if (!error && !self->unsentMessages.empty()) self->WriteNextMessage();
                       });
  }
  // `false` turns off support for compressed messages.
  beast::websocket::stream<tcp::socket, false> socket;
  std::deque<std::string> unsentMessages;  // Messages that haven't been sent completely yet.
  size_t unsentBytes = 0;
  bool isOpen = false;
};

}  // namespace

struct WebServer::State {
  // Declared before the acceptor and the signals, which are built on it and must be destroyed
  // first.
  asio::io_context io{1};
  tcp::acceptor acceptor;
  asio::signal_set signals{io};
  WebServer& server;

  State(WebServer& server, int port) : acceptor(io), server(server) {
    // Checked before the conversion to 16 bits, which would turn 65536 into 0 and so into any free
    // port.
    if (port < 0 || port > 65535) throw Error("invalid port " + std::to_string(port) + ": expected 0 to 65535");
    tcp::endpoint endpoint{asio::ip::address_v4::loopback(), uint16_t(port)};
    try {
      acceptor = tcp::acceptor(io, endpoint);
    } catch (const boost::system::system_error& error) {
      throw Error("can't listen on port " + std::to_string(port) + ": " + error.code().message());
    }
  }

  // Logs why a connection failed. Other connections aren't affected.
  static void LogFailure(std::exception_ptr failure) {
    try {
      if (failure) std::rethrow_exception(failure);
    } catch (const std::exception& error) {
      LogServerError(std::string("A connection failed: ") + error.what());
    }
  }

  awaitable<void> Listen() {
    std::optional<std::chrono::steady_clock::time_point> lastLogged;
    while (true) {
      beast::error_code error;
      tcp::socket socket = co_await acceptor.async_accept(asio::redirect_error(use_awaitable, error));
      if (error) {  // For example because too many connections are open.
        auto now = std::chrono::steady_clock::now();
        // The first failure is logged at once, later ones at most once a minute.
        if (!lastLogged || now - *lastLogged > std::chrono::minutes(1)) {
          lastLogged = now;
          Dbg::Logging::Get("default").Error("Can't accept more connections: " + error.message());
        }
        // Accepting can fail again immediately, so without a pause this loop would keep the thread
        // busy.
        asio::steady_timer pause(io, std::chrono::milliseconds(100));
        co_await pause.async_wait(use_awaitable);
        continue;
      }
      // Sends small messages without waiting to combine them. Passing `error` prevents an
      // exception, which would end `Listen`, if the client has already gone.
      socket.set_option(tcp::no_delay(true), error);
      asio::co_spawn(io, Serve(std::move(socket)), LogFailure);
    }
  }

  awaitable<void> Serve(tcp::socket accepted) {
    beast::tcp_stream socket(std::move(accepted));
    // Lives outside the loop because a read may already contain the start of the next request.
    beast::flat_buffer buffer;
    beast::error_code error;
    bool keepAlive = true;
    while (keepAlive) {
      // A parser handles a single message, so each request needs a new one.
      http::request_parser<http::string_body> parser;
      parser.body_limit(MaxBodySize);
      socket.expires_after(RequestTimeout);
      co_await http::async_read(socket, buffer, parser, asio::redirect_error(use_awaitable, error));
      // Covers clients that left, took too long or sent too large a body. They get no answer.
      if (error) co_return;
      http::request<http::string_body> httpRequest = parser.release();
      WebRequest request = ToWebRequest(httpRequest);
      if (beast::websocket::is_upgrade(httpRequest)) {
        auto connection = std::make_shared<SocketConnection>(socket.release_socket());
        // Called before the handshake, so its handlers are in place when the first message
        // arrives. If it declines, the socket closes without an HTTP response.
        if (server.AcceptConnection && server.AcceptConnection(request, *connection))
          co_await connection->ReadMessages(std::move(httpRequest));
        co_return;
      }

      WebResponse response = server.HandleRequest(request);
      if (response.Delay.count() > 0) {
        asio::steady_timer timer(io, response.Delay);
        // Waits without blocking the thread, so other connections go on.
        co_await timer.async_wait(asio::redirect_error(use_awaitable, error));
      }
      // Send at least the headers: if the game receives nothing at all, it may repeat the request automatically.
      if (response.ShouldDisconnect) {
        // Promises one byte that doesn't follow, so the client sees an incomplete response when
        // the socket closes.
        std::string_view start = "HTTP/1.1 200 OK\r\nContent-Length: 1\r\n\r\n";
        co_await asio::async_write(socket, asio::buffer(start), asio::redirect_error(use_awaitable, error));
        co_return;
      }
      keepAlive = httpRequest.keep_alive();
      http::response<http::string_body> httpResponse;
      httpResponse.version(httpRequest.version());
      httpResponse.result(unsigned(response.Status));
      httpResponse.set(http::field::content_type, response.Type);
      if (response.IsGzipped) httpResponse.set(http::field::content_encoding, "gzip");
      httpResponse.keep_alive(keepAlive);
      httpResponse.body() = std::move(response.Body);
      // Sets the content length from the body, so the body must be in place.
      httpResponse.prepare_payload();
      // Starts the timeout anew. Otherwise the handler and the delay would use up the time left
      // from reading.
      socket.expires_after(RequestTimeout);
      co_await http::async_write(socket, httpResponse, asio::redirect_error(use_awaitable, error));
      if (error) co_return;
    }
  }
};

WebServer::WebServer(int port) : state(std::make_unique<State>(*this, port)) {}
// Defined here because `State` is incomplete in the header, and the `unique_ptr` needs its full
// type to delete it.
WebServer::~WebServer() = default;

// Asks the socket rather than returning the constructor's argument, so it gives the real port if
// that was 0.
int WebServer::Port() const { return state->acceptor.local_endpoint().port(); }

void WebServer::Run() {
  // Must come before `run`, which returns at once if there is nothing to do. Clients that connect
  // earlier wait, because the constructor already listens.
  asio::co_spawn(state->io, state->Listen(), State::LogFailure);
  state->io.run();
}

void WebServer::Stop() { state->io.stop(); }

void WebServer::StopOnSignals(std::initializer_list<int> signals) {
  for (int signal : signals) state->signals.add(signal);
  // The callback runs as an ordinary handler inside `Run`, not in a signal handler, so it may call
  // `Stop`. An error means that the wait was cancelled.
  state->signals.async_wait([this](beast::error_code error, int) {
    if (!error) Stop();
  });
}

}  // namespace Server
