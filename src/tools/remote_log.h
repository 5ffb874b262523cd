#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "engine/core/component.h"
#include "engine/system/http.h"
#include "engine/system/log.h"

// Where the developers' chat takes messages, and the bot that writes them. Nothing is sent without an address.
struct SlackConfig {
  static inline std::string Url;
  static inline std::string Token;
};

struct SlackBot {
  // What comes back can be waited for, or dropped. None when nothing was sent.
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

// Takes one error off the device, to where developers see it. Whether it arrives nobody asks.
class RemoteLogger : public Engine::Component {
public:
  virtual void Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
                   MemoryDetail memory) = 0;
};

// To a house that collects errors.
class LogglyRemoteLogger final : public RemoteLogger {
public:
  std::string host;  // "https://logs.example"
  std::string token;
  void Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
           MemoryDetail memory) override;
};

// To a channel of the developers' chat.
class SlackRemoteLogger final : public RemoteLogger {
public:
  std::string slackChannel;
  void Log(const LogIdentity& identity, const std::string& message, const std::string& stacktrace,
           MemoryDetail memory) override;
};

// Sends what goes wrong, each error once: one that comes with every frame would flood its readers.
class LogHandler final : public Engine::Component {
public:
  std::vector<Ref<RemoteLogger>> loggers;           // They hear of errors...
  std::vector<Ref<RemoteLogger>> exceptionLoggers;  // ... and these of exceptions.

  void Created() override { Engine::Logged.Add<&LogHandler::OnLog>(this); }

private:
  void OnLog(const std::string& text, const std::string& trace, Engine::Severity severity);

  std::set<std::string> sentErrors;
};

}  // namespace App::Log
