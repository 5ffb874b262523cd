/*
 * Runs the WebSocket client against a small Boost.Beast echo server on the loopback interface,
 * then against a port where nothing listens. The listener callbacks write into a shared Recorder,
 * and the test thread blocks in Read until enough events have arrived before it checks them. The
 * expected order is "open", then the messages, then "closed"; a connection that fails reports just
 * "closed".
 */
#include "engine/system/websocket.h"

#include <gtest/gtest.h>

#include <boost/asio.hpp>
#include <boost/beast.hpp>
#include <condition_variable>
#include <thread>

using boost::asio::ip::tcp;

namespace {

// Records the events of a socket. Read waits until there are `count` events.
struct Recorder {
  std::mutex mutex;
  std::condition_variable changed;
  std::vector<std::string> lines;

  void Note(std::string line) {
    std::lock_guard lock(mutex);
    lines.push_back(std::move(line));
    changed.notify_all();
  }
  // Gives up after ten seconds and returns what has arrived, so a missing event shows up as a text
  // mismatch and not as a hang. Each event is followed by a space, as in "open ".
  std::string Read(size_t count) {
    std::unique_lock lock(mutex);
    changed.wait_for(lock, std::chrono::seconds(10), [&] { return lines.size() >= count; });
    std::string all;
    for (auto& line : lines) all += line + " ";
    return all;
  }
};

// The callbacks capture the shared pointer by value, so the recorder lives as long as any of them
// does.
std::unique_ptr<Engine::WebSocket> Connect(unsigned short port, std::shared_ptr<Recorder> recorder) {
  auto socket = std::make_unique<Engine::WebSocket>(
      "ws://127.0.0.1:" + std::to_string(port) + "/battle?key=1",
      Engine::WebSocket::Listener{.Opened = [=] { recorder->Note("open"); },
                                  .Message = [=](std::string text) { recorder->Note(text); },
                                  .Closed = [=] { recorder->Note("closed"); }});
  socket->ConnectAsync();
  return socket;
}

}  // namespace

TEST(WebSocket, TransfersWholeMessagesFromTwoThreads) {
  boost::asio::io_context io;
  // Port 0 lets the system pick a free port. The acceptor listens before the client starts, so the
  // connection can't come too early.
  tcp::acceptor acceptor(io, {boost::asio::ip::address_v4::loopback(), 0});
  std::string path;
  std::thread server([&] {
    boost::beast::websocket::stream<tcp::socket> socket(acceptor.accept());
    boost::beast::flat_buffer greeting;
    boost::beast::http::request<boost::beast::http::string_body> request;
    // The upgrade request is read by hand because its target is needed for the check of the path.
    boost::beast::http::read(socket.next_layer(), greeting, request);
    path = request.target();
    socket.accept(request);
    boost::beast::error_code error;
    while (!error) {
      boost::beast::flat_buffer message;
      socket.read(message, error);
      if (!error) socket.write(message.data(), error);
    }
  });

  auto recorder = std::make_shared<Recorder>();
  auto socket = Connect(acceptor.local_endpoint().port(), recorder);
  EXPECT_EQ(recorder->Read(1), "open ");
  EXPECT_TRUE(socket->IsAlive());
  auto sendMany = [&](char c) {
    for (int i = 0; i < 100; i++) socket->Send(std::string(2000, c));
  };
  std::thread other(sendMany, 'b');
  sendMany('a');
  other.join();
  recorder->Read(201);
  for (size_t i = 1; i <= 200; i++) EXPECT_EQ(recorder->lines[i], std::string(2000, recorder->lines[i][0]));
  socket->CloseAsync();
  recorder->Read(202);
  EXPECT_EQ(recorder->lines.back(), "closed");
  EXPECT_FALSE(socket->IsAlive());
  // The server thread writes `path`, so it must have ended before the comparison.
  server.join();
  EXPECT_EQ(path, "/battle?key=1");
}

TEST(WebSocket, FailedConnectionReportsItsClose) {
  boost::asio::io_context io;
  tcp::acceptor acceptor(io, {boost::asio::ip::address_v4::loopback(), 0});
  unsigned short port = acceptor.local_endpoint().port();
  // Closing the acceptor leaves a port number on which nothing listens any more.
  acceptor.close();
  auto recorder = std::make_shared<Recorder>();
  auto socket = Connect(port, recorder);
  EXPECT_EQ(recorder->Read(1), "closed ");
  socket->Send("too late");
  Connect(port, recorder).reset();  // Destroyed immediately.
}
