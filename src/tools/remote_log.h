#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "engine/core/component.h"
#include "engine/system/http.h"
#include "engine/system/log.h"

// The URL of the developers' chat, and the token of the bot that posts there. Nothing is sent if the URL is empty.
struct SlackConfig {
  static inline std::string Url;
  static inline std::string Token;
};

struct SlackBot {
  // Sends a message. Returns the request, in case the caller wants to wait for the response, or null if nothing was
  // sent.
  static std::shared_ptr<const Engine::HttpCall> SendMessage(const std::string& username, const std::string& channel,
                                                             const std::string& message,
                                                             const std::string& attachment = "");
};

namespace App::Log {

struct LogIdentity {
  std::string DeviceModel;
  std::string DeviceName;
  std::string AppVersion;
  int AppBundleCode = 0;
  static LogIdentity OfThisDevice();
};

struct MemoryDetail {
  int64_t UsedHeapSize = 0;  // In bytes.
  static MemoryDetail Now();
};

// Sends an error from the device to the developers, without checking that it arrives.
class RemoteLogger : public Engine::Component {
public:
  virtual void Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
                   MemoryDetail memory) = 0;
};

// Sends errors to a log collection service.
class LogglyRemoteLogger final : public RemoteLogger {
public:
  std::string host;  // For example "https://logs.example".
  std::string token;
  void Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
           MemoryDetail memory) override;
};

// Sends errors to a channel in the developers' chat.
class SlackRemoteLogger final : public RemoteLogger {
public:
  std::string slackChannel;
  void Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
           MemoryDetail memory) override;
};

// Forwards each error to the loggers only once. Otherwise, an error that occurs every frame would flood them.
class LogHandler final : public Engine::Component {
public:
  std::vector<Ref<RemoteLogger>> loggers;           // For errors.
  std::vector<Ref<RemoteLogger>> exceptionLoggers;  // For exceptions.

  void Created() override { Engine::Logged.Add<&LogHandler::OnLog>(this); }

private:
  void OnLog(const std::string& text, const std::string& trace, Engine::Severity severity);

  std::set<std::string> sentErrors;
};

}  // namespace App::Log
