/*
 * Sends errors and chat messages to the developers over HTTP. LogHandler::OnLog filters what the
 * engine logs and passes new errors to its list of loggers, together with the device's identity
 * and the current heap use. One logger posts a form to the collection service, the other formats a
 * text and hands it to SlackBot. Both end in Post(), which shares the HTTP client of the current
 * resource manager and drops the request if there is none.
 */
#include "tools/remote_log.h"

#include <fmt/format.h>
#include <malloc.h>

#include "base/version.h"
#include "engine/system/device.h"
#include "engine/system/url.h"
#include "res/resource_manager.h"

namespace {

// Sends a request and keeps it until it is done, because requests without an owner are cancelled.
std::shared_ptr<const Engine::HttpCall> Post(Engine::HttpRequest request) {
  static std::vector<std::shared_ptr<const Engine::HttpCall>> pendingCalls;
  // Finished requests are only removed when the next one is posted, so the list stays as short as
  // the number of calls in flight plus those finished since.
  std::erase_if(pendingCalls, [](const auto& call) { return call->IsDone; });
  Ref<Lib::Res::ResourceManager> resources = Lib::Res::ResourceManager::Current();
  if (!resources || !resources->Http) return nullptr;  // The game is restarting.
  return pendingCalls.emplace_back(resources->Http->Start(std::move(request)));
}

}  // namespace

std::shared_ptr<const Engine::HttpCall> SlackBot::SendMessage(const std::string& username, const std::string& channel,
                                                              const std::string& message,
                                                              const std::string& attachment) {
  if (SlackConfig::Url.empty()) return nullptr;
  Engine::HttpRequest request = {
      .Url = SlackConfig::Url,
      .Form = {{"token", SlackConfig::Token}, {"channel", channel}, {"username", username}, {"text", message}}};
  // The form field is left out entirely when there is no attachment.
  if (!attachment.empty()) request.Form.emplace_back("attachments", attachment);
  return Post(std::move(request));
}

namespace App::Log {

LogIdentity LogIdentity::OfThisDevice() {
  std::string model = Engine::Device.Model();
  return {.DeviceModel = model,
          .DeviceName = model,  // There is no other device name that the game can read.
          .AppVersion = Version_Platform::Version(),
          .AppBundleCode = Version_Platform::BundleCode()};
}

// Counts the bytes in use in malloc's arenas; large blocks that malloc maps separately aren't
// included. The cast is needed because braces don't allow the narrowing from size_t.
MemoryDetail MemoryDetail::Now() { return {int64_t(mallinfo2().uordblks)}; }

void LogglyRemoteLogger::Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
                             MemoryDetail memory) {
  // The token becomes part of the path, so it is encoded to keep special characters from changing
  // the URL.
  Post({.Url = host + "/inputs/" + Engine::UrlEncode(token) + "/tag/http/",
        .Form = {{"Message", message},
                 {"Stack_Trace", stacktrace},
                 {"Device_Model", identity.DeviceModel},
                 {"Device_Name", identity.DeviceName},
                 {"App_Version", identity.AppVersion},
                 {"App_BundleCode", std::to_string(identity.AppBundleCode)},
                 {"Mem_UsedHeap", std::to_string(memory.UsedHeapSize)}}});
}

void SlackRemoteLogger::Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
                            MemoryDetail memory) {
  SlackBot::SendMessage(
      identity.DeviceModel, slackChannel,
      fmt::format("Version: {0}.{1}\nUsedHeap: {2}\nMessage: {3}\nStack - start\n{4}End stacktrace\n",
                  identity.AppVersion, identity.AppBundleCode, memory.UsedHeapSize, message, stacktrace));
}

void LogHandler::OnLog(const std::string& text, const std::string& trace, Engine::Severity severity) {
  if (severity != Engine::Severity::Error && severity != Engine::Severity::Exception) return;
  // The text alone is the key: the same text with another trace or severity counts as a repeat. It
  // is recorded before the loggers run, so a logger that causes the same error again can't start
  // an endless loop.
  bool isNew = sentErrors.insert(text).second;
  if (!isNew) return;  // An error that occurs every frame is only sent once.
  for (const Ref<RemoteLogger>& logger : severity == Engine::Severity::Error ? loggers : exceptionLoggers) {
    if (logger) logger->Log(LogIdentity::OfThisDevice(), text, trace, MemoryDetail::Now());
  }
}

}  // namespace App::Log
