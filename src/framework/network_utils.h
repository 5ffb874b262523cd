#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/core/coroutine.h"
#include "engine/system/http.h"

// Checks the network connection. CheckConnectionByPing sends nothing and always reports success, because requests fail
// anyway if the server can't be reached.
struct NetworkUtils {
  using Result = std::function<void(bool isConnected, float seconds)>;
  static Engine::Coroutine CheckConnectionByPing(Result result, std::string url = "");
  // Downloads a web page and checks whether it contains "schema.org/WebPage".
  static Engine::Coroutine CheckConnectionByGetHtml(Engine::HttpClient& http, Result result, std::string url);
};

namespace Lib {

// Checks the network connection at regular intervals, until it is lost or Stop is called.
class Heartbeat {
public:
  void Run(std::function<void()> onFailed, Ref<Engine::Component> owner, float interval);
  void Stop() { checks.Stop(); }

private:
  Engine::CoroutineHandle checks;
};

// Downloads small tables in the format "key;value;key;value".
struct DataLoader {
  using Table = std::map<std::string, std::string>;
  // If the download fails, passes null to `onFinish`.
  static Engine::Coroutine Load(Engine::HttpClient& http, std::string url,
                                std::function<void(const Table* table)> onFinish);
  static Table Parse(std::string_view text);
};

}  // namespace Lib
