#pragma once

#include <poll.h>

#include <atomic>
#include <boost/asio.hpp>
#include <functional>
#include <string>
#include <thread>
#include <vector>

// A web server that sends a fixed response to every request, or calls a function to get the response. Records all
// requests. The response "silence" isn't sent: the server closes the connection after 2.5 seconds instead.
class StubServer {
public:
  using Responder = std::function<std::string(const std::string& request)>;
  explicit StubServer(Responder respond) : respond(std::move(respond)), thread([this] { Serve(); }) {}
  explicit StubServer(std::string response) : StubServer([=](const std::string&) { return response; }) {}
  ~StubServer() {
    isOver = true;
    tcp::socket(io).connect(acceptor.local_endpoint());
    thread.join();
  }
  std::string Address() { return "http://127.0.0.1:" + std::to_string(acceptor.local_endpoint().port()); }
  std::vector<std::string> Requests;
  std::atomic<int> Connections = 0;
  // Whether connections stay open after a response. An empty response always closes the connection.
  std::atomic<bool> KeepsConnections = false;
  std::atomic<bool> SendsSlowly = false;  // Sends 100 bytes per second.

private:
  using tcp = boost::asio::ip::tcp;

  void Serve() {
    std::vector<tcp::socket> open;
    while (true) {
      std::vector<pollfd> waiting = {{acceptor.native_handle(), POLLIN, 0}};
      for (tcp::socket& socket : open) waiting.push_back({socket.native_handle(), POLLIN, 0});
      poll(waiting.data(), waiting.size(), -1);
      for (size_t i = open.size(); i > 0; i--) {
        if (waiting[i].revents && !Talk(open[i - 1])) open.erase(open.begin() + long(i) - 1);
      }
      if (!waiting[0].revents) continue;
      open.push_back(acceptor.accept());
      if (isOver) return;
      Connections++;
    }
  }

  // Responds to one request. Returns whether the connection stays open.
  bool Talk(tcp::socket& socket) {
    std::string request;
    boost::system::error_code error;
    size_t head = boost::asio::read_until(socket, boost::asio::dynamic_buffer(request), "\r\n\r\n", error);
    if (error) return false;
    if (size_t at = request.find("Content-Length: "); at < head) {
      size_t length = head + std::stoul(request.substr(at + 16));
      if (request.size() < length)
        boost::asio::read(socket, boost::asio::dynamic_buffer(request),
                          boost::asio::transfer_exactly(length - request.size()), error);
    }
    Requests.push_back(request);
    std::string reply = respond(request);
    if (reply == "silence") std::this_thread::sleep_for(std::chrono::milliseconds(2500));
    else if (SendsSlowly) SendSlowly(socket, reply);
    else boost::asio::write(socket, boost::asio::buffer(reply), error);
    return KeepsConnections && !reply.empty() && reply != "silence";
  }
  void SendSlowly(tcp::socket& socket, const std::string& reply) {
    boost::system::error_code error;
    for (size_t i = 0; i < reply.size() && !error && !isOver; i++) {
      boost::asio::write(socket, boost::asio::buffer(&reply[i], 1), error);
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
  }
  Responder respond;
  std::atomic<bool> isOver = false;
  boost::asio::io_context io;
  tcp::acceptor acceptor{io, {boost::asio::ip::address_v4::loopback(), 0}};
  std::thread thread;
};

inline std::string Answer(const std::string& status, const std::string& body) {
  return "HTTP/1.1 " + status + "\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}
