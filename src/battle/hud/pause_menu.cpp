/*
 * Runs the menu that covers a paused battle: the sound switches, the warnings about leaving, and
 * the two ways out. Init stores the session and the callback it was given, connects the controls
 * and then lets SetHints choose the warnings. Continue resumes the battle and closes the window.
 * Quit closes the window first and then branches: a battle with an event ID is resumed and ended
 * by its session, while the others quit and load another scene.
 */
#include "battle/hud/pause_menu.h"

#include "battle/view/battle_visual.h"
#include "data/event_records.h"
#include "data/globals.h"
#include "data/user.h"
#include "engine/system/settings.h"
#include "net/session.h"
#include "ui/full_screen_window_closer.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/options.h"
#include "ui/resource_lists.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Battle::BattleModes;
using Lib::Ui::UiManager;

void PauseMenuController::Init(const std::any& param) {
  // The cast throws std::bad_any_cast unless the caller passed exactly a PauseParams.
  pauseParams = std::any_cast<const PauseParams&>(param);
  View->MakeFullscreen();
  // Each switch gets its saved state before its handler is added, so showing that state doesn't
  // write the setting again.
  SfxCntr->Init(SwitchController::ST_SFX, Context->DataSaver->GetBool(Options::SfxEnabled));
  SfxCntr->Switched.Add(this, [this](SwitchController& control) { Context->GameOptions->SetSfx(control.On()); });
  MusicCntr->Init(SwitchController::ST_MUSIC, Context->DataSaver->GetBool(Options::MusicEnabled));
  MusicCntr->Switched.Add(this, [this](SwitchController& control) { Context->GameOptions->SetMusic(control.On()); });

  BtnHome->Clicked.Add<&PauseMenuController::Quit>(this);
  // Until these parts of the tutorial are finished, the player can't leave a battle.
  Lib::Ui::ITutorial* tutorial = UiManager::Current()->Tutorial.Get();
  if (tutorial && !(tutorial->IsTutV3Finished() && tutorial->IsTutorialPartFinished("Lightning"))) {
    BtnHome->SetInteractable(false);
    BtnHome->GreyUnless(false, /*darken*/ true);
  }
  if (pauseParams.Battle->BattleMode() == BattleModes::Hotseat) {  // Kiosk mode has no lobby to return to.
    for (Engine::Object* part : {BtnHome->Owner(), SfxCntr->Owner(), MusicCntr->Owner()}) part->SetActive(false);
  }
  SetHints();

  BtnContinue->BackKeyClick = BtnContinue->BackKeyInTutorial = true;
  BtnContinue->Clicked.Add<&PauseMenuController::Continue>(this);
  // The closer may be inactive at this point, so the search includes inactive objects.
  if (auto closer = Owner()->FindInChildren<Lib::Ui::FullScreenWindowCloser>(Engine::Include::Inactive))
    closer->OnClick = [this] { Continue(); };
}

void PauseMenuController::SetHints() {
  std::shared_ptr<Vis::PreBattleModel> battle = pauseParams.Battle->BattleParams();
  PnlTrophyWarning->SetActive(pauseParams.Battle->BattleMode() == BattleModes::Pvp &&
                              battle->Arena == Db::Globals::FIRST_ARENA);
  const Db::LiveOpsEvent* event = nullptr;
  // In other arenas the event stays null, which hides the second warning below.
  if (battle->Arena == Db::Globals::EVENT)
    event = pauseParams.Battle->BattleConfig()->Data.LiveOpsEvents.Find(battle->EventId);
  PnlBeatEmUpWarning->SetActive(event && (event->EventType == "BeatThemUp" || event->EventType == "Hunter"));
  constexpr float WarningHeight = 170;
  // The height is reduced relative to its current value, for example from 600 to 430, so this may
  // run only once per panel.
  Ref<Engine::Rectangle> panel = Owner()->Find("Panel")->Get<Engine::Rectangle>();
  // In the template, the panel has room for one warning, so shrink it if there is none.
  if (!PnlTrophyWarning->IsActiveSelf() && !PnlBeatEmUpWarning->IsActiveSelf())
    panel->SetHeight(panel->Size().y - WarningHeight);
}

// Reached from the continue button and the full-screen closer. Passing false to the callback tells
// the pause button that the battle is running again.
void PauseMenuController::Continue() {
  if (pauseParams.Battle) pauseParams.Battle->Resume();
  if (pauseParams.OnPause) pauseParams.OnPause(false);
  Context->WindowManager->CloseWindow(Name());
}

void PauseMenuController::Quit() {
  // Keep a separate reference, because closing the window immediately can destroy this controller
  // together with pauseParams. From there on, the method uses no members.
  Ref<Vis::IBattleSession> session = pauseParams.Battle;
  Context->WindowManager->CloseWindow(Name(), /*immediately*/ true);
  if (!session) return;
  std::shared_ptr<Vis::PreBattleModel> battle = session->BattleParams();
  if (!battle->EventId.empty()) {  // In live events, the points scored so far still count.
    // Resume the battle, because players still see how it ends, and then the result.
    session->Resume();
    return session->QuitEventBattle();
  }
  if (session->BattleMode() == BattleModes::Sync) {
    Net::PvpServerConnection& connection = Game().Session->PvpServerConnection;
    // Handlers go first, so that none of them reacts to the disconnect that the player has asked
    // for.
    connection.ClearAllHandlers();
    connection.Disconnect();
  }
  bool isInArena = session->BattleMode() == BattleModes::Pvp && battle->Arena == Db::Globals::FIRST_ARENA;
  session->Quit();
  SceneUtils::LoadSceneWithSplash(isInArena ? "QxArena" : "Battle", /*skipFade*/ true);
}

}  // namespace App::Ui
