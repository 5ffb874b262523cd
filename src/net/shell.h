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

// The session's interface to the app, used for example to look up texts, open message boxes and restart the game.
class Shell {
public:
  virtual ~Shell() = default;
  virtual std::string GetText(std::string_view key) = 0;

  // Opens a message box with a single button. All strings can also be text keys.
  virtual void OpenMessage(const std::string& title, const std::string& message, int code,
                           std::function<void()> onConfirmed, std::string_view button) = 0;
  virtual void OpenConsentWindow(std::function<void()> onAgreed) = 0;
  virtual void OpenUrl(const std::string& url) = 0;
  // Returns the game database that ships with the game, or nullopt if it can't be read.
  virtual std::optional<std::string> ReadInstalledWorld() = 0;

  // Restarts the game, but only after this function has returned, because the restart destroys the session that calls
  // it.
  virtual void Restart() = 0;
  // Deletes everything that was saved for the old account, such as tutorial progress and privacy consent.
  virtual void DeleteSavedData() = 0;
};

// For tools and tests without screens. Always gives consent, but never confirms a message.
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

// The parts of the device and the app that the session uses. They must outlive the session.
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
