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

Ref<LevelLoadingVisual> loading;

// Setting with the index of the next hint, so that each start shows another one.
constexpr const char* NextHint = "loadingHint";
constexpr float Megabyte = 1'048'576;

}  // namespace

void LevelLoadingVisual::Show(Parts parts) {
  if (!loading) {
    Ref<UiManager> ui = UiManager::Current();
    ui->WindowManager.OpenWindow(KvUiConfig::Window::LoadingWindow, {}, {.AddBg = false, .ToFrontLayer = true});
    loading = ui->WindowManager.GetWindow(KvUiConfig::Window::LoadingWindow)->Get<LevelLoadingVisual>();
    // Draw it below other windows on the front layer, so that it never covers messages about the start.
    Ref<Engine::Canvas> canvas = loading->Get<Engine::Canvas>();
    canvas->Order--;
    Engine::Canvas::MarkOrderDirty();
    loading->Get<Engine::Raycaster>()->SetPriority(canvas->Order);
    loading->SetProgressInstance(0);
  }
  loading->ProgressBar->SetActive(parts.ProgressBar);
  loading->LoadingText->Owner()->SetActive(parts.TextProgress);
  loading->PrivacyPolicyText->Owner()->SetActive(parts.PrivacyPolicy);
  loading->HintText->Owner()->SetActive(parts.Hints);
  if (parts.Hints) loading->ShowHint();
  loading->SetLoadingBarType(false);
}

static Engine::Coroutine HideWithFade(Ref<UiManager> ui) {
  co_await ui->ShowTransition(KvUiConfig::Transition::FadeInFadeOut);
  ui->WindowManager.CloseWindow(KvUiConfig::Window::LoadingWindow, true);
  StartupTimer::LogStep("the screen reacts");
  co_await ui->HideTransition(false);
}

void LevelLoadingVisual::Hide() {
  if (!loading) return;
  Ref<UiManager> ui = UiManager::Current();
  Engine::Run(ui, HideWithFade(ui));
}

void LevelLoadingVisual::SetProgress(float step, float loadTutorialStep) {
  if (!loading) return;
  Ref<Lib::Ui::ITutorial> tutorial = UiManager::Current()->Tutorial;
  loading->SetProgressInstance(tutorial && !tutorial->IsTutV3Finished() ? loadTutorialStep : step);
}

void LevelLoadingVisual::SetProgressInstance(float step) {
  for (const Ref<Engine::Image>& fill : {LoadingFill, DownloadingFill}) fill->SetFill(step / 100);
}

void LevelLoadingVisual::SetText(const std::string& text) {
  if (loading) loading->LoadingText->SetText(text);
}

void LevelLoadingVisual::SetClientAndUserID() {
  if (!loading) return;
  const Net::Session& session = *loading->Context->Session;
  loading->UserID->SetText("ID: " + session.User->Profile.Id);
  loading->ClientVersion->SetText(session.Services.ServerController.GetClientVersionTxt(false));
}

void LevelLoadingVisual::SetLoadingBarType(bool downloading) {
  LoadingFill->Owner()->SetActive(!downloading);
  DownloadingFill->Owner()->SetActive(downloading);
  DownloadPatientText->SetEnabled(downloading);
}

void LevelLoadingVisual::OnDownloadProgress(const DownloadAllABProgress& progress) {
  if (!loading || progress.TotalABCount <= 0 || progress.TotalBytesToDowload <= 0) return;
  if (!loading->DownloadingFill->Owner()->IsActiveSelf()) {
    loading->SetLoadingBarType(true);
    loading->LoadingText->Owner()->SetActive(true);
    loading->PrivacyPolicyText->Owner()->SetActive(false);
  }
  float total = float(progress.TotalBytesToDowload);
  float done = progress.ABProgress * float(progress.CurrentABBytes) + float(progress.BytesDownloaded);
  loading->SetProgressInstance(done / total * 100);
  loading->LoadingText->SetText(fmt::format("{} {:.2f}/{:.2f}MB",
                                            loading->Context->TextManager->GetText("STR_DOWNLOADING_CONTENT"),
                                            done / Megabyte, total / Megabyte));
}

void LevelLoadingVisual::ShowHint() {
  const std::vector<std::string>& texts = Get<Hints>()->GetHints("Loading");
  if (texts.empty()) return;
  size_t index = size_t(Context->DataSaver->GetInt(NextHint)) % texts.size();
  HintText->SetText(Context->TextManager->GetText(texts[index]));
  Context->DataSaver->Save(NextHint, int(index + 1));
}

}  // namespace App::Ui
