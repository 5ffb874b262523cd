/*
 * Passes bytes both ways between clients and a server on a loopback port, so that a test can cut
 * the connections in between. One background thread runs all coroutines, and while it runs, the
 * socket set and the connection flag are used only there, so they need no lock.
 */
#pragma once

#include <array>
#include <boost/asio.hpp>
#include <memory>
#include <set>
#include <string>
#include <thread>
#include <utility>

namespace asio = boost::asio;

// A connection to a server on this machine, which can be interrupted and restored.
class TcpProxy {
public:
  explicit TcpProxy(int port) : port(port) {
    // Queued before the thread starts, because run() returns at once when it has no work.
    asio::co_spawn(io, Listen(), asio::detached);
    thread = std::thread([this] { io.run(); });
  }
  ~TcpProxy() {
    io.stop();
    thread.join();
  }
  std::string Url() const { return "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()); }

  void Disconnect() { SetConnected(false); }
  void Reconnect() { SetConnected(true); }

private:
  using tcp = asio::ip::tcp;
  using Socket = std::shared_ptr<tcp::socket>;
  static constexpr auto NoThrow = asio::as_tuple(asio::use_awaitable);

  void SetConnected(bool to) {
    // Waits for the io thread, so the sockets are closed when Disconnect returns. Calling this
    // from the io thread itself would deadlock.
    asio::post(io, asio::use_future([this, to] {
                 isConnected = to;
                 if (!to)
                   for (const Socket& socket : std::exchange(sockets, {})) socket->close();
               }))
        .get();
  }

  asio::awaitable<void> Listen() {
    while (true) {
      auto client = std::make_shared<tcp::socket>(co_await acceptor.async_accept(asio::use_awaitable));
      // Dropping the last reference closes the client, which sees an accepted connection end at
      // once.
      if (!isConnected) continue;
      auto server = std::make_shared<tcp::socket>(io);
      co_await server->async_connect({asio::ip::address_v4::loopback(), uint16_t(port)}, NoThrow);
      sockets.insert({client, server});
      asio::co_spawn(io, Forward(client, server), asio::detached);
      asio::co_spawn(io, Forward(server, client), asio::detached);
    }
  }

  asio::awaitable<void> Forward(Socket from, Socket to) {
    std::array<char, 4096> bytes;
    while (true) {
      auto [error, count] = co_await from->async_read_some(asio::buffer(bytes), NoThrow);
      if (!error) std::tie(error, count) = co_await asio::async_write(*to, asio::buffer(bytes, count), NoThrow);
      if (!error) continue;
      // The end of the stream is an error too. Closing both ends makes the opposite loop fail and
      // finish; its repeated close and erase do no harm.
      for (const Socket& end : {from, to}) {
        end->close(error);
        sockets.erase(end);
      }
      co_return;
    }
  }

  const int port;
  asio::io_context io;
  tcp::acceptor acceptor{io, {asio::ip::address_v4::loopback(), 0}};
  std::set<Socket> sockets;
  bool isConnected = true;
  std::thread thread;
};
