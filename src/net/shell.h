#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "common/server_controller.h"

namespace Engine {
class DataFolder;
class HttpClient;
class Settings;
}  // namespace Engine

namespace App {
class Experimentation;
class Scheduler;
}  // namespace App

namespace App::Net {

// The functions of the app that the connection to the game server needs, such as texts, message boxes and a restart.
class Shell {
public:
  virtual ~Shell() = default;
  virtual std::string GetText(std::string_view key) = 0;

  // Opens a message that the player can only confirm. All texts can also be text keys.
  virtual void OpenMessage(const std::string& title, const std::string& message, int code,
                           std::function<void()> onConfirmed, std::string_view button) = 0;
  virtual void OpenConsentWindow(std::function<void()> onAgreed) = 0;
  virtual void OpenUrl(const std::string& url) = 0;
  // Returns the game database that was installed with the game, or nullopt if it can't be read.
  virtual std::optional<std::string> ReadInstalledWorld() = 0;

  // Restarts the game after this call has returned, because a restart destroys the session, which is the caller.
  virtual void Restart() = 0;
  // Deletes everything that belongs to the old account, such as the progress of the tutorial and the consents.
  virtual void DeleteSavedData() = 0;
};

// For tools and tests without screens. Agrees to all consents, but never confirms a message.
class NullShell : public Shell {
public:
  std::string GetText(std::string_view key) override { return std::string(key); }
  void OpenMessage(const std::string&, const std::string&, int, std::function<void()>, std::string_view) override {}
  void OpenConsentWindow(std::function<void()> onAgreed) override { onAgreed(); }
  void OpenUrl(const std::string&) override {}
  std::optional<std::string> ReadInstalledWorld() override { return std::nullopt; }
  void Restart() override {}
  void DeleteSavedData() override {}
};

// The parts of the device and the app that the connection uses. They must outlive the connection.
struct Services {
  Engine::Settings& DataSaver;
  Engine::DataFolder& Files;
  Engine::HttpClient& Http;
  App::Scheduler& Scheduler;
  App::Experimentation& Experimentation;
  Net::Shell& Shell;
  App::ServerController ServerController;
};

}  // namespace App::Net
