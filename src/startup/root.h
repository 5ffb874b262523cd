#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "base/event.h"
#include "common/device_info.h"
#include "common/server_controller.h"
#include "engine/core/coroutine.h"
#include "engine/system/data_folder.h"
#include "framework/behaviour_god.h"
#include "net/session.h"
#include "net/shell.h"
#include "ui/event.h"

namespace App {

// How the program was started.
struct LaunchOptions {
  std::filesystem::path DataFolder = Engine::DataFolder::DefaultPath();
  ServerController Server;
  bool ShouldDetectLeaks = false;  // What lives at each visit to the lobby: more each time may be a leak.
};

// Where the game begins: it makes the services that all screens share, signs the player in and opens the lobby. It
// lives through all scenes until the game is restarted, which makes a new one.
class Root : public Core::BehaviourGod, private Net::Shell {
public:
  static inline LaunchOptions Start;  // Restarts don't change it.

  static Ref<Root> Instance();  // When there is none it makes one, which has all services but never boots by itself.

  bool ManualBoot = false;
  FIELDS(ManualBoot)

  void CanBoot(bool canBoot) { isAllowedToBoot = canBoot; }  // An intro wants to be seen first.
  void Boot();
  void Restart() override;

  DeviceInfo Device;

  bool BootFinished = false;         // The player is signed in.
  bool SocialLoginFinished = false;  // The lobby is about to open.
  ::Event<> RestartAction;           // Before the scene changes...
  ::Event<> PostRestartAction;       // ... and right before this root ends.

  Root();
  ~Root() override;
  static bool IsInitialized() { return current && current->isInitialized; }  // Else a part of the game is damaged.
  static Ref<Root> Current() { return current; }  // None before the first and during a restart.
  void Created() override;
  void Frame() override;
  void Paused(bool isPaused) override;
  void Quitting() override;
  void Destroyed() override;

private:
  struct Services;
  using BehaviourGod::Init;
  void Init() override;

  // What the connection asks of the game.
  std::string GetText(std::string_view key) override;
  void OpenMessage(const std::string& title, const std::string& message, int code, std::function<void()> confirmed,
                   std::string_view button) override;
  void OpenConsentWindow(std::function<void()> agreed) override;
  void OpenUrl(const std::string& url) override;
  void DeleteSavedData() override;

  void OnNetError(const Net::NetError& error);
  void OnNewWorldVersion(const std::string& version, Net::Session::WorldChangeHandling& handling);
  void OnOutdatedRequest(const std::string& text);
  void OnUserDesync();

  // From the player to the lobby.
  Engine::Coroutine BootWhenAllowed();
  Engine::Coroutine FinishStart();
  Engine::Coroutine OnBootFinished();
  bool WarnIfCantSave(std::function<void()> goOn);
  void StartThirdParties();
  void OpenLobby();
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void FinishLoad();
  void PerformDeeplinking(bool isResumed);

  // Who comes back to the game.
  void ResumeSession();
  void ReloadLobby();
  void TickLoading();

  static inline Ref<Root> current;
  static inline bool isMadeOnDemand = false;
  bool hasWarnedCantSave = false;  // Once is enough until it can again.
  bool isInBackground = false;     // The player looks at another program...
  int64_t lastActiveTime = 0;      // ... and looked at this one then, in Unix seconds.
  int64_t networkGraceEnd = 0;     // A device that wakes may need a moment for its network.
  bool shouldResume = false;       // The server is to be asked what has changed.
  bool isLobbyStale = false;       // It shows what was true some time ago.
  bool isAllowedToBoot = true;
  bool isInitialized = false;
  std::unique_ptr<Services> services;
};

}  // namespace App
