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

Ref<LevelLoadingVisual> screen;

// Setting with the index of the next hint, so that another one is shown each time.
constexpr const char* NextHintKey = "loadingHint";
constexpr float Megabyte = 1'048'576;

}  // namespace

void LevelLoadingVisual::Show(Parts parts) {
  if (!screen) {
    Ref<UiManager> ui = UiManager::Current();
    ui->WindowManager.OpenWindow(KvUiConfig::Window::LoadingWindow, {}, {.AddBg = false, .ToFrontLayer = true});
    screen = ui->WindowManager.GetWindow(KvUiConfig::Window::LoadingWindow)->Get<LevelLoadingVisual>();
    // Draw it below other windows on the front layer, so that it never covers messages about the start.
    Ref<Engine::Canvas> canvas = screen->Get<Engine::Canvas>();
    canvas->Order--;
    Engine::Canvas::MarkOrderDirty();
    screen->Get<Engine::Raycaster>()->SetPriority(canvas->Order);
    screen->SetProgressInstance(0);
  }
  screen->ProgressBar->SetActive(parts.ProgressBar);
  screen->LoadingText->Owner()->SetActive(parts.TextProgress);
  screen->PrivacyPolicyText->Owner()->SetActive(parts.PrivacyPolicy);
  screen->HintText->Owner()->SetActive(parts.Hints);
  if (parts.Hints) screen->ShowHint();
  screen->SetLoadingBarType(false);
}

static Engine::Coroutine HideWithFade(Ref<UiManager> ui) {
  co_await ui->ShowTransition(KvUiConfig::Transition::FadeInFadeOut);
  ui->WindowManager.CloseWindow(KvUiConfig::Window::LoadingWindow, true);
  StartupTimer::LogStep("the screen reacts");
  co_await ui->HideTransition(false);
}

void LevelLoadingVisual::Hide() {
  if (!screen) return;
  Ref<UiManager> ui = UiManager::Current();
  Engine::Run(ui, HideWithFade(ui));
}

void LevelLoadingVisual::SetProgress(float percent, float tutorialPercent) {
  if (!screen) return;
  Ref<Lib::Ui::ITutorial> tutorial = UiManager::Current()->Tutorial;
  screen->SetProgressInstance(tutorial && !tutorial->IsTutV3Finished() ? tutorialPercent : percent);
}

void LevelLoadingVisual::SetProgressInstance(float percent) {
  for (const Ref<Engine::Image>& fill : {LoadingFill, DownloadingFill}) fill->SetFill(percent / 100);
}

void LevelLoadingVisual::SetText(const std::string& text) {
  if (screen) screen->LoadingText->SetText(text);
}

void LevelLoadingVisual::SetClientAndUserID() {
  if (!screen) return;
  const Net::Session& session = *screen->Context->Session;
  screen->UserID->SetText("ID: " + session.User->Profile.Id);
  screen->ClientVersion->SetText(session.Services.ServerController.GetClientVersionTxt(false));
}

void LevelLoadingVisual::SetLoadingBarType(bool downloading) {
  LoadingFill->Owner()->SetActive(!downloading);
  DownloadingFill->Owner()->SetActive(downloading);
  DownloadPatientText->SetEnabled(downloading);
}

void LevelLoadingVisual::OnDownloadProgress(const DownloadAllABProgress& progress) {
  if (!screen || progress.TotalABCount <= 0 || progress.TotalBytesToDowload <= 0) return;
  if (!screen->DownloadingFill->Owner()->IsActiveSelf()) {
    screen->SetLoadingBarType(true);
    screen->LoadingText->Owner()->SetActive(true);
    screen->PrivacyPolicyText->Owner()->SetActive(false);
  }
  float totalBytes = float(progress.TotalBytesToDowload);
  float doneBytes = progress.ABProgress * float(progress.CurrentABBytes) + float(progress.BytesDownloaded);
  screen->SetProgressInstance(doneBytes / totalBytes * 100);
  screen->LoadingText->SetText(fmt::format("{} {:.2f}/{:.2f}MB",
                                           screen->Context->TextManager->GetText("STR_DOWNLOADING_CONTENT"),
                                           doneBytes / Megabyte, totalBytes / Megabyte));
}

void LevelLoadingVisual::ShowHint() {
  const std::vector<std::string>& texts = Get<Hints>()->GetHints("Loading");
  if (texts.empty()) return;
  size_t index = size_t(Context->DataSaver->GetInt(NextHintKey)) % texts.size();
  HintText->SetText(Context->TextManager->GetText(texts[index]));
  Context->DataSaver->Save(NextHintKey, int(index + 1));
}

}  // namespace App::Ui
