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

// The panel on the loading screen with buttons to sign in with Facebook and to play without signing in.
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

// The loading screen, shown for example while the game starts and while the first battles load. Only one can be open at
// a time. While it is closed, all functions except Show do nothing.
class LevelLoadingVisual final : public Lib::Ui::WindowController {
public:
  struct Parts {
    bool ProgressBar = true;
    bool TextProgress = false;
    bool PrivacyPolicy = false;
    bool Hints = false;
  };
  static void Show(Parts parts);  // If the screen is already open, only changes which parts are visible.
  static void Hide();             // Fades to the screen behind it.

  // Shows the progress, from 0 to 100 percent. Players who haven't finished the first tutorial see `tutorialPercent`,
  // and all others see `percent`.
  static void SetProgress(float percent, float tutorialPercent);
  static void SetText(const std::string& text);
  static void SetLoadingBarType(bool downloading);  // Downloads have their own bar, with a message below it.
  static void SetClientAndUserID();
  // OnDownloadProgress replaces the normal bar with the download bar until OnDownloadFinished is called. In the
  // meantime, SetProgress still updates the normal bar.
  static void OnDownloadProgress(const DownloadAllABProgress& progress);
  static void OnDownloadFinished();

  // Asks whether the player wants to sign in with Facebook. `onSkip` is called if the player chooses to play without
  // signing in.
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
  // True if OnDownloadProgress has replaced the normal bar. Stays false if SetLoadingBarType has done so.
  bool isNormalBarReplaced = false;
};

}  // namespace App::Ui
