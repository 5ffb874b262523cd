#include "framework/network_utils.h"

#include <sstream>
#include <vector>

#include "base/error.h"

using Engine::Coroutine;
using Engine::HttpCall;

Coroutine NetworkUtils::CheckConnectionByPing(Result result, std::string) {
  constexpr bool isConnected = true;
  constexpr float seconds = 1;  // Not measured.
  result(isConnected, seconds);
  co_return;
}

Coroutine NetworkUtils::CheckConnectionByGetHtml(Engine::HttpClient& http, Result result, std::string url) {
  std::shared_ptr<const HttpCall> call = http.Start({.Url = std::move(url)});
  co_await Engine::Until([&] { return call->IsDone; });
  bool hasSucceeded = !call->HasFailed && call->Status >= 200 && call->Status < 299;
  bool isExpectedPage = call->Body.find("schema.org/WebPage") != std::string::npos;
  constexpr float seconds = 0;  // Not measured.
  result(hasSucceeded && isExpectedPage, seconds);
}

namespace Lib {

static Coroutine RunHeartbeat(std::function<void()> onFailed, float interval) {
  while (true) {
    bool isConnected = true;
    co_await NetworkUtils::CheckConnectionByPing([&](bool hasConnection, float) { isConnected = hasConnection; });
    if (!isConnected) break;
    co_await Engine::Seconds(interval);
  }
  onFailed();
}

void Heartbeat::Run(std::function<void()> onFailed, Ref<Engine::Component> owner, float interval) {
  checks = Engine::Run(owner, RunHeartbeat(std::move(onFailed), interval));
}

Coroutine DataLoader::Load(Engine::HttpClient& http, std::string url,
                           std::function<void(const Table* table)> onFinish) {
  std::shared_ptr<const HttpCall> call = http.Start({.Url = std::move(url)});
  co_await Engine::Until([&] { return call->IsDone; });
  if (!call->Error.empty()) {
    onFinish(nullptr);
    co_return;
  }
  Table table = Parse(call->Body);
  onFinish(&table);
}

DataLoader::Table DataLoader::Parse(std::string_view text) {
  std::vector<std::string> fields;
  std::istringstream stream{std::string(text)};
  for (std::string field; std::getline(stream, field, ';');) {
    if (!field.empty()) fields.push_back(field);
  }
  if (fields.size() % 2) throw Error("the key \"" + fields.back() + "\" has no value");
  Table table;
  for (size_t i = 0; i < fields.size(); i += 2) {
    if (!table.emplace(fields[i], fields[i + 1]).second)
      throw Error("the table contains the key \"" + fields[i] + "\" twice");
  }
  return table;
}

}  // namespace Lib
