/*
 * Runs a real network session with its own files, settings, HTTP client and scheduler, and
 * replaces the user interface with recorded values. Time advances only when a test calls Frame,
 * directly or through Until. Errors and shell messages end up in MessageBoxes, and a restart
 * merely increases a counter; to continue after one, a test creates another Game on the same
 * folder.
 */
#pragma once

#include "../folder.h"
#include "base/files.h"
#include "common/experimentation.h"
#include "common/scheduler.h"
#include "engine/system/http.h"
#include "net/net_actions.h"
#include "net/session.h"

using namespace App;

// Simulates one start of the game on one device, without screens. Messages wait in `MessageBoxes` until the test
// confirms them.
class Game : private Net::NullShell {
public:
  explicit Game(const std::filesystem::path& device, const std::string& url = "http://127.0.0.1:1")
      : files(device), settings(files) {
    ServerController controller;
    controller.Url = url;
    Session = std::make_unique<Net::Session>(Net::Services{settings, files, http, scheduler, Flags, *this, controller},
                                             Net::Api::UserInfoRequest{.DeviceModel = "test"});
    Session->OnNetError.Add([this](const Net::NetError& error) {
      MessageBoxes.push_back({error.Code, error.Message, error.Resume});
    });
    // A new world restarts the game only if the player is already logged in.
    Session->OnNewWorldVersion.Add([this](const std::string&, Net::Session::WorldChangeHandling& handling) {
      handling.CancelRestart = !IsLoggedIn();
    });
    Session->OnOutdatedRequest.Add([this](const std::string& text) { MessageBoxes.push_back({0, text, {}}); });
    Session->OnUserDesync.Add([this] { Restart(); });
  }

  bool IsLoggedIn() const { return Session->User != nullptr; }
  void Frame() {
    scheduler.Update(++now);
    http.Update();
    usleep(200);
  }
  // Gives up after 20,000 frames, at least 4 seconds because of the sleep in Frame.
  template <class Test>
  bool Until(Test test) {
    for (int i = 0; i < 20'000; i++) {
      if (test()) return true;
      Frame();
    }
    return false;
  }
  bool SignIn() {
    Session->BootSequence.Boot();
    // A message or a restart also ends the wait, so failures are reported at once.
    return Until([&] { return IsLoggedIn() || !MessageBoxes.empty() || Restarts > 0; }) && IsLoggedIn();
  }
  void Confirm() {
    // The box is removed before its callback runs, because the callback may add another. At least
    // one box must be waiting.
    auto box = std::move(MessageBoxes.front());
    MessageBoxes.erase(MessageBoxes.begin());
    if (box.Confirmed) box.Confirmed();
  }
  Usr::Data::UserProfile& Profile() { return *Session->UserProfile; }

  struct MessageBox {
    int Code;
    std::string Message;
    std::function<void()> Confirmed;
  };
  std::vector<MessageBox> MessageBoxes;
  int Restarts = 0;
  std::string OpenedUrl;
  std::optional<std::string> InstalledWorld;
  Experimentation Flags;

private:
  void OpenMessage(const std::string&, const std::string& message, int code, std::function<void()> confirmed,
                   std::string_view) override {
    MessageBoxes.push_back({code, message, std::move(confirmed)});
  }
  void OpenUrl(const std::string& url) override { OpenedUrl = url; }
  std::optional<std::string> ReadInstalledWorld() override { return InstalledWorld; }
  void Restart() override { Restarts++; }

  Engine::DataFolder files;
  Engine::Settings settings;
  Engine::HttpClient http;
  Scheduler scheduler;
  int64_t now = 0;

public:
  // Declared last, so it is destroyed first, while the services it was given still exist.
  std::unique_ptr<Net::Session> Session;
};
