#include "ui/level_loading_visual.h"

#include <fmt/format.h>

#include "common/startup_timer.h"
#include "data/user.h"
#include "engine/canvas/canvas.h"
#include "framework/hints.h"
#include "net/session.h"
#include "res/text_manager.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::UiManager;

namespace {

Ref<LevelLoadingVisual> loadingScreen;

// The settings key for the index of the next hint. Stored so that a different hint is shown each time.
constexpr const char* NextHintKey = "loadingHint";
constexpr float Megabyte = 1'048'576;

}  // namespace

void ConnectToFbPanel::SetAction(std::function<void()> onConnect, std::function<void()> onPlay) {
  ConnectButton->Clicked.Add(std::move(onConnect));
  PlayButton->Clicked.Add(std::move(onPlay));
}

void LevelLoadingVisual::Show(Parts parts) {
  if (!loadingScreen) {
    Ref<UiManager> ui = UiManager::Current();
    ui->WindowManager.OpenWindow(KvUiConfig::Window::LoadingWindow, {}, {.AddBg = false, .ToFrontLayer = true});
    loadingScreen = ui->WindowManager.GetWindow(KvUiConfig::Window::LoadingWindow)->Get<LevelLoadingVisual>();
    // Draw it below other windows on the front layer, so that it never covers messages that appear during startup.
    Ref<Engine::Canvas> canvas = loadingScreen->Get<Engine::Canvas>();
    canvas->Order--;
    Engine::Canvas::MarkOrderDirty();
    loadingScreen->Get<Engine::Raycaster>()->SetPriority(canvas->Order);
    loadingScreen->SetProgressInstance(0);
  }
  loadingScreen->shownParts = parts;
  loadingScreen->ProgressBar->SetActive(parts.ProgressBar);
  loadingScreen->LoadingText->Owner()->SetActive(parts.TextProgress);
  loadingScreen->PrivacyPolicyText->Owner()->SetActive(parts.PrivacyPolicy);
  loadingScreen->HintText->Owner()->SetActive(parts.Hints);
  if (parts.Hints) loadingScreen->ShowHint();
  SetLoadingBarType(/*downloading*/ false);
}

static Engine::Coroutine HideWithFade(Ref<UiManager> ui) {
  co_await ui->ShowTransition(KvUiConfig::Transition::FadeInFadeOut);
  ui->WindowManager.CloseWindow(KvUiConfig::Window::LoadingWindow, /*immediately*/ true);
  StartupTimer::LogStep("the screen reacts");
  co_await ui->HideTransition(/*skipFade*/ false);
}

void LevelLoadingVisual::Hide() {
  if (!loadingScreen) return;
  Ref<UiManager> ui = UiManager::Current();
  Engine::Run(ui, HideWithFade(ui));
}

void LevelLoadingVisual::SetProgress(float percent, float tutorialPercent) {
  if (!loadingScreen) return;
  Ref<Lib::Ui::ITutorial> tutorial = UiManager::Current()->Tutorial;
  bool isInFirstLessons = tutorial && !tutorial->IsTutV3Finished();
  loadingScreen->SetProgressInstance(isInFirstLessons ? tutorialPercent : percent);
}

void LevelLoadingVisual::SetProgressInstance(float percent) {
  LoadingFill->SetFill(percent / 100);
  if (!isNormalBarReplaced) DownloadingFill->SetFill(percent / 100);
}

void LevelLoadingVisual::SetText(const std::string& text) {
  if (loadingScreen) loadingScreen->LoadingText->SetText(text);
}

void LevelLoadingVisual::SetClientAndUserID() {
  if (!loadingScreen) return;
  const Net::Session& session = *loadingScreen->Context->Session;
  loadingScreen->UserID->SetText("ID: " + session.User->Profile.Id);
  loadingScreen->ClientVersion->SetText(
      session.Services.ServerController.GetClientVersionTxt(/*withServerType*/ false));
}

void LevelLoadingVisual::SetLoadingBarType(bool downloading) {
  if (!loadingScreen) return;
  loadingScreen->LoadingFill->Owner()->SetActive(!downloading);
  loadingScreen->DownloadingFill->Owner()->SetActive(downloading);
  loadingScreen->DownloadPatientText->SetEnabled(downloading);
}

void LevelLoadingVisual::OnDownloadProgress(const DownloadAllABProgress& progress) {
  if (!loadingScreen || progress.TotalABCount <= 0 || progress.TotalBytesToDowload <= 0) return;
  if (!loadingScreen->DownloadingFill->Owner()->IsActiveSelf()) {
    loadingScreen->isNormalBarReplaced = true;
    SetLoadingBarType(/*downloading*/ true);
    loadingScreen->LoadingText->Owner()->SetActive(true);
    loadingScreen->PrivacyPolicyText->Owner()->SetActive(false);
  }
  float totalBytes = float(progress.TotalBytesToDowload);
  float doneBytes = progress.ABProgress * float(progress.CurrentABBytes) + float(progress.BytesDownloaded);
  loadingScreen->DownloadingFill->SetFill(doneBytes / totalBytes);
  loadingScreen->LoadingText->SetText(
      fmt::format("{} {:.2f}/{:.2f}MB", loadingScreen->Context->TextManager->GetText("STR_DOWNLOADING_CONTENT"),
                  doneBytes / Megabyte, totalBytes / Megabyte));
}

void LevelLoadingVisual::OnDownloadFinished() {
  if (!loadingScreen || !loadingScreen->isNormalBarReplaced) return;
  loadingScreen->isNormalBarReplaced = false;
  SetLoadingBarType(/*downloading*/ false);
  loadingScreen->LoadingText->Owner()->SetActive(loadingScreen->shownParts.TextProgress);
  loadingScreen->PrivacyPolicyText->Owner()->SetActive(loadingScreen->shownParts.PrivacyPolicy);
}

void LevelLoadingVisual::ShowFacebookConnect(std::function<void()> onConnect, std::function<void()> onSkip) {
  if (!loadingScreen) return;
  loadingScreen->ConnectToFb->SetAction(std::move(onConnect), std::move(onSkip));
  loadingScreen->ConnectToFb->Show(true);
}

void LevelLoadingVisual::HideFacebookConnect() {
  if (loadingScreen) loadingScreen->ConnectToFb->Show(false);
}

void LevelLoadingVisual::ShowHint() {
  const std::vector<std::string>& texts = Get<Hints>()->GetHints("Loading");
  if (texts.empty()) return;
  size_t index = size_t(Context->DataSaver->GetInt(NextHintKey)) % texts.size();
  HintText->SetText(Context->TextManager->GetText(texts[index]));
  Context->DataSaver->Save(NextHintKey, int(index + 1));
}

}  // namespace App::Ui
