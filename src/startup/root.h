#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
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
  std::string Commit;  // The commit that the game was built from. Downloaded images are deleted when it changes.
  bool ShouldDetectLeaks = false;  // Logs counts that grow with each visit to the lobby (see LeakDetector).
};

// The game's entry point: creates the services that all screens share, signs the player in and opens the lobby. It
// exists until the game is restarted, which creates a new one.
class Root : public Core::BehaviourGod, private Net::Shell {
public:
  static inline LaunchOptions Start;  // Preserved across restarts.

  // Returns the current root. Creates one if there is none, except during a restart. A root that is created here
  // provides all services, but doesn't boot the game.
  static Ref<Root> Instance();

  bool ManualBoot = false;
  FIELDS(ManualBoot)

  void CanBoot(bool canBoot) { isAllowedToBoot = canBoot; }  // Lets an intro delay the boot.
  void Boot();
  void Restart() override;

  DeviceInfo Device;

  bool BootFinished = false;         // True once the player is signed in.
  bool SocialLoginFinished = false;  // Despite its name, true once the first screen, usually the lobby, is opening.
  ::Event<> RestartAction;           // Raised when a restart begins, before the scene changes.
  ::Event<> PostRestartAction;       // Raised right before this root is destroyed.

  Root();
  ~Root() override;
  // False if there is no root, or if its initialisation failed, for example because of a damaged file.
  static bool IsInitialized() { return current && current->isInitialized; }
  static Ref<Root> Current() { return current; }  // Null before the first root is created, and during a restart.
  void Created() override;
  void Frame() override;
  void Paused(bool isPaused) override;
  void Quitting() override;
  void Destroyed() override;

private:
  struct Services;
  using BehaviourGod::Init;
  void Init() override;

  // Implements Net::Shell, through which the network code accesses the game.
  std::string GetText(std::string_view key) override;
  void OpenMessage(const std::string& title, const std::string& message, int code, std::function<void()> onConfirm,
                   std::string_view button) override;
  void OpenConsentWindow(std::function<void()> onAgree) override;
  void OpenUrl(const std::string& url) override;
  std::optional<std::string> ReadInstalledWorld() override;
  void DeleteSavedData() override;

  void OnNetError(const Net::NetError& error);
  void OnNewWorldVersion(const std::string& version, Net::Session::WorldChangeHandling& handling);
  void OnOutdatedRequest(const std::string& text);
  void OnUserDesync();

  // The steps from sign-in to the lobby.
  Engine::Coroutine BootWhenAllowed();
  Engine::Coroutine FinishStart();
  Engine::Coroutine OnBootFinished();
  bool WarnIfCantSave(std::function<void()> onConfirm);
  void StartThirdPartyServices();
  void OpenLobby();
  void OnUiEvent(const Lib::Ui::Evt::Event& event);
  void FinishLoad();
  void PerformDeeplinking(bool isResumed);

  // Update the game after the player has returned to it.
  void ResumeSession();
  void ReloadLobby();
  void TickLoading();

  static inline Ref<Root> current;
  static inline bool isCreatedOnDemand = false;
  bool hasWarnedCantSave = false;  // Prevents further warnings until saving works again.
  bool isInBackground = false;
  int64_t lastActiveTime = 0;  // When the game was last in the foreground, in Unix seconds.
  // A missing network connection isn't reported before this time (in Unix seconds), because a device may need a moment
  // to connect after waking up.
  int64_t networkGraceEnd = 0;
  bool shouldResume = false;  // True if the game still has to check the server for changes.
  bool isLobbyStale = false;  // True if the lobby shows outdated data.
  bool isAllowedToBoot = true;
  bool isInitialized = false;
  std::unique_ptr<Services> services;
};

}  // namespace App
