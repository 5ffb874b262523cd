/*
 * Constructs the server at once, but runs it only after Start(). The destructor calls Stop()
 * before it joins, since join() waits until Run() returns.
 */
#pragma once

#include <thread>

#include "../net/all_actions.h"
#include "../net/game.h"

// Runs a server on its own thread.
template <class S>
class Running {
public:
  template <class... Args>
  explicit Running(Args&&... args) : server(std::forward<Args>(args)...) {}
  ~Running() {
    server.Stop();
    // Without Start() there is no thread to join.
    if (thread.joinable()) thread.join();
  }
  S& Start() {
    thread = std::thread([this] { server.Run(); });
    return server;
  }
  S* operator->() { return &server; }
  std::string Url() const { return "http://127.0.0.1:" + std::to_string(server.Port()); }

private:
  S server;
  std::thread thread;
};
