#pragma once

#include <functional>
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

// What the connection asks of the app around it.
class Shell {
public:
  virtual ~Shell() = default;
  virtual std::string GetText(std::string_view key) = 0;

  // A box that the player can only confirm. The title is a text, not a key; so is the message. The button says by a key
  // what happens then.
  virtual void OpenMessage(const std::string& title, const std::string& message, int code,
                           std::function<void()> confirmed, std::string_view button) = 0;
  virtual void OpenConsentWindow(std::function<void()> agreed) = 0;
  virtual void OpenUrl(const std::string& url) = 0;

  // Soon, not inside the call: it ends the session that asks for it.
  virtual void Restart() = 0;
  virtual void DeleteSavedData() = 0;  // Of the tutorial and the screens, when another account takes over.
};

// An app without screens, for tools and tests: the player agrees and confirms nothing.
class NoShell : public Shell {
public:
  std::string GetText(std::string_view key) override { return std::string(key); }
  void OpenMessage(const std::string&, const std::string&, int, std::function<void()>, std::string_view) override {}
  void OpenConsentWindow(std::function<void()> agreed) override { agreed(); }
  void OpenUrl(const std::string&) override {}
  void Restart() override {}
  void DeleteSavedData() override {}
};

// The parts of the device and the app on which the connection stands. They outlive it.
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
