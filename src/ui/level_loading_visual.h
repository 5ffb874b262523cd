#pragma once

#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "res/download_progress.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

using Lib::Res::Ab::DownloadAllABProgress;

// The panel of the loading screen with a button to sign in with Facebook and another one to play.
class ConnectToFbPanel final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> ConnectButton;
  RequiredRef<Lib::Ui::Comp::CButton> PlayButton;
  FIELDS(ConnectButton, PlayButton)

  // Adds handlers for the two buttons. Keeps the existing ones.
  void SetAction(std::function<void()> onConnect, std::function<void()> onPlay);
  void Show(bool show) { Owner()->SetActive(show); }
  bool IsShown() const { return Owner()->IsActive(); }
};

// The loading screen that is shown, for example, while the game starts and while the first battles load. There is at
// most one. If there is none, all functions except Show do nothing.
class LevelLoadingVisual final : public Lib::Ui::WindowController {
public:
  struct Parts {
    bool ProgressBar = true;
    bool TextProgress = false;
    bool PrivacyPolicy = false;
    bool Hints = false;
  };
  static void Show(Parts parts);  // Opens the screen, or changes what the open one shows.
  static void Hide();             // Fades to the screen behind it.

  // Shows the progress, from 0 to 100 percent. `tutorialPercent` is shown to new players until they have finished the
  // first tutorial, `percent` to all others.
  static void SetProgress(float percent, float tutorialPercent);
  static void SetText(const std::string& text);
  static void SetLoadingBarType(bool downloading);  // A download has a bar of its own, with a text below it.
  static void SetClientAndUserID();
  // During a download, its bar replaces the normal one, which SetProgress still moves. OnDownloadFinished shows the
  // normal bar again.
  static void OnDownloadProgress(const DownloadAllABProgress& progress);
  static void OnDownloadFinished();

  // Offers to sign in with Facebook. `onSkip` is called if the player prefers to play without it.
  static void ShowFacebookConnect(std::function<void()> onConnect, std::function<void()> onSkip);
  static void HideFacebookConnect();

  // Set in the template file.
  Ref<Engine::Object> ProgressBar;
  Ref<Engine::Label> LoadingText;
  Ref<Engine::Label> PrivacyPolicyText;
  Ref<Engine::Label> ClientVersion;
  Ref<Engine::Label> UserID;
  Ref<Engine::Label> DownloadPatientText;
  Ref<Engine::Label> HintText;
  Ref<Engine::Image> LoadingFill;
  Ref<Engine::Image> DownloadingFill;
  Ref<ConnectToFbPanel> ConnectToFb;
  FIELDS_WITH_BASE(WindowController, ProgressBar, LoadingText, PrivacyPolicyText, ClientVersion, UserID,
                   DownloadPatientText, HintText, LoadingFill, DownloadingFill, ConnectToFb)

private:
  void SetProgressInstance(float percent);
  void ShowHint();

  Parts shownParts;
  bool isNormalBarReplaced = false;  // True during a download that OnDownloadProgress has shown.
};

}  // namespace App::Ui
