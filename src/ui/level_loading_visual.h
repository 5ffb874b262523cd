#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/canvas/image.h"
#include "engine/canvas/label.h"
#include "ui/window.h"

namespace App::Ui {

// How far the download of the game's content is; all sizes in bytes.
struct DownloadAllABProgress {
  float ABProgress = 0;  // Of the present file, from 0 to 1.
  int64_t CurrentABBytes = 0;
  int64_t BytesDownloaded = 0;  // The files before it.
  int64_t TotalBytesToDowload = 0;
  int64_t TotalABCount = 0;
};

// The screen that covers everything while the game starts, and while a first battle loads. There is one at a time;
// without one, all that is said to it goes unheard.
class LevelLoadingVisual final : public Lib::Ui::WindowController {
public:
  struct Parts {
    bool ProgressBar = true;
    bool TextProgress = false;
    bool PrivacyPolicy = false;
    bool Hints = false;
  };
  static void Show(Parts parts);  // Opens it, or changes what the open one shows.
  static void Hide();             // What lies behind it appears through a fade.

  // In percent: usually, and before the first lessons are over.
  static void SetProgress(float step, float loadTutorialStep);
  static void SetText(const std::string& text);
  static void SetClientAndUserID();
  static void OnDownloadProgress(const DownloadAllABProgress& progress);

  // From the template.
  Ref<Engine::Object> ProgressBar;
  Ref<Engine::Label> LoadingText;
  Ref<Engine::Label> PrivacyPolicyText;
  Ref<Engine::Label> ClientVersion;
  Ref<Engine::Label> UserID;
  Ref<Engine::Label> DownloadPatientText;
  Ref<Engine::Label> HintText;
  Ref<Engine::Image> LoadingFill;
  Ref<Engine::Image> DownloadingFill;
  FIELDS_WITH_BASE(WindowController, ProgressBar, LoadingText, PrivacyPolicyText, ClientVersion, UserID,
                   DownloadPatientText, HintText, LoadingFill, DownloadingFill)

private:
  void SetLoadingBarType(bool downloading);
  void SetProgressInstance(float step);
  void ShowHint();
};

}  // namespace App::Ui
