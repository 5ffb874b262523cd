#include "startup/consent_window.h"

#include <algorithm>

#include "engine/canvas/canvas.h"
#include "engine/system/clock.h"
#include "engine/system/device.h"
#include "engine/system/settings.h"
#include "ui/kv_ui_config.h"
#include "ui/ui_manager.h"
#include "ui_common/quit_window.h"
#include "ui_common/ui_utils.h"

namespace App::Ui {

constexpr int TouchPriority = 32101;  // In front of most other windows and the tutorial.

void GDPRController::Init(const std::any& param) {
  const GdprParams* newParams = std::any_cast<GdprParams>(&param);
  gdprParam = newParams ? *newParams : GdprParams();
  Get<Engine::Canvas>()->Order++;  // All windows on the front layer get the same order. This one has to be on top.
  Get<Engine::Raycaster>()->SetPriority(TouchPriority);

  auto& view = static_cast<GDPRView&>(*View);
  view.BtnPrivacy->Clicked.Add([] { Engine::Device.OpenUrl(UiHelper::GetPageUrl("privacy")); });
  view.BtnTerms->Clicked.Add([] { Engine::Device.OpenUrl(UiHelper::GetPageUrl("terms")); });
  view.BtnAgree->Clicked.Add<&GDPRController::OnAgreeClick>(this);
  view.BtnQuit->Clicked.Clear();  // Don't close the window: players who return to the game still have to agree.
  view.BtnQuit->Clicked.Add(LeaveGame);
}

void GDPRController::OnAgreeClick() {
  Engine::Settings& settings = *Context->DataSaver;
  settings.Save(KvUiConfig::DataKey::GdprAgreed, true);
  settings.Save(KvUiConfig::DataKey::Gdpr2Agreed, true);
  // Never store an earlier date than that of the terms. Otherwise, if the device's clock is behind, the player would be
  // asked again and again.
  const int64_t* termsDate = Context->PersistentData->GetData<int64_t>(KvUiConfig::DataKey::GdprServerTimestamp);
  int64_t agreementDate = std::max(Engine::Clock::UtcMilliseconds(), termsDate ? *termsDate : 0);
  settings.Save(KvUiConfig::DataKey::GdprAgreedTimestamp, std::to_string(agreementDate));
  if (gdprParam.OnAgree) gdprParam.OnAgree();
  Context->WindowManager->CloseWindow(KvUiConfig::Window::GDPRWindow);
}

}  // namespace App::Ui
