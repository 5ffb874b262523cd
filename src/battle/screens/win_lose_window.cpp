#include "battle/screens/win_lose_window.h"

#include "battle/view/battle_visual.h"
#include "battle/view/sound_handler.h"
#include "engine/core/input.h"
#include "engine/core/world.h"
#include "res/sound_manager.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::Translate;
using Vis::ResultStatus;

void WinLoseView::Init(const std::any& param) {
  Window::Init(param);
  MakeFullscreen();
}

void WinLoseView::Initialize(ResultStatus status) {
  WinSprite->SetActive(status == ResultStatus::Won);
  LoseSprite->SetActive(status != ResultStatus::Won);
  // Name the base class explicitly, because both base classes of UiText have a SetText.
  LblVictory->TextExt::SetText(Translate("STR_VICTORY"));
  LblDefeat->TextExt::SetText(Translate(status == ResultStatus::Draw ? "STR_DRAW" : "STR_DEFEAT"));
}

void WinLoseView::SkipAnim() {
  for (const Ref<Engine::Object>& sprite : {WinSprite, LoseSprite}) {
    if (sprite->IsActive()) sprite->Get<Engine::Animator>()->Speed = 5;
  }
}

void WinLoseController::Init(const std::any& param) {
  winLoseParams = std::any_cast<const WinLoseParams&>(param);
  netResp = animEnd = skippingAnim = false;
  inputLock.reset();
  for (const Ref<AnimationHelpController>& animationEvents : {WinCntr, LoseCntr}) {
    animationEvents->OnAnimEnd = [this] { animEnd = true; };
    animationEvents->OnEventWithString = [](const std::string& sound) {
      Lib::Snd::SoundManager::Current()->PlaySfx(sound);
    };
  }
  dynamic_cast<WinLoseView&>(*View).Initialize(winLoseParams.BattleResult->Status);
}

// Returns true if the server has responded, and removes the response. The results of real-time matches aren't sent to
// the server, so there is no response to wait for.
bool WinLoseController::TakeReply() {
  Battle::BattleModes mode = winLoseParams.BattleResult->PostBattleModel->BattleRecord.Mode;
  return mode == Battle::BattleModes::Sync ||
         Context->PersistentData->PopAny(KvUiConfig::DataKey::FinishMissionResp).has_value();
}

void WinLoseController::Frame() {
  bool hasInput = Engine::Input.WasPressed() || !Engine::Input.KeyEvents().empty();
  if (hasInput && !skippingAnim) {
    skippingAnim = true;
    Ref<Vis::IBattleSession> session = Engine::World::Current().Get<Vis::IBattleSession>(Engine::Include::Inactive);
    if (session && session->BattleVisual()) session->BattleVisual()->SoundHandler->OnWinLooseOutroSkip();
    dynamic_cast<WinLoseView&>(*View).SkipAnim();
  }
  if (!netResp) netResp = TakeReply();
  if (!animEnd) return;
  if (!netResp) {  // The animation has finished, so show the loading spinner.
    if (!inputLock) inputLock.emplace(Name(), InputLock::Spinner::Delayed);
    return;
  }
  inputLock.reset();
  animEnd = false;  // Otherwise, OnContinue would be called again every frame while the window is closing.
  if (winLoseParams.OnContinue) winLoseParams.OnContinue();
  Context->WindowManager->CloseWindow(Name());
}

}  // namespace App::Ui
