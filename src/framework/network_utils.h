#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/core/coroutine.h"
#include "engine/system/http.h"

// Whether there is a network. A server that doesn't answer is found out by the requests themselves, so the quick check
// always says yes, without asking anybody.
struct NetworkUtils {
  using Result = std::function<void(bool isConnected, float seconds)>;
  static Engine::Coroutine CheckConnectionByPing(Result result, std::string url = "");
  // By asking for a web page.
  static Engine::Coroutine CheckConnectionByGetHtml(Engine::HttpClient& http, Result result, std::string url);
};

namespace Lib {

// Checks the network again and again, until it is gone or somebody stops it.
class Heartbeat {
public:
  void Run(std::function<void()> onFailed, Ref<Engine::Component> owner, float interval);
  void Stop() { running.Stop(); }

private:
  Engine::CoroutineHandle running;
};

// Small tables from the web, written as "key;value;key;value".
struct DataLoader {
  using Table = std::map<std::string, std::string>;
  // `onFinish` gets no table when it failed.
  static Engine::Coroutine Load(Engine::HttpClient& http, std::string url,
                                std::function<void(const Table* table)> onFinish);
  static Table Parse(std::string_view text);
};

}  // namespace Lib
