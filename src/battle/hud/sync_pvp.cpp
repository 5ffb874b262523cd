#include "battle/hud/sync_pvp.h"

#include "battle/hud/pause_menu.h"
#include "battle/sim/battle_logic.h"
#include "net/session.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui_common/message_windows.h"

namespace App::Ui {

static constexpr auto BattleUpdated = Net::PvpServerConnection::EventType::BattleUpdated;

void SyncPvpController::Init(Vis::IBattleSession& session) {
  if (session.BattleMode() != Battle::BattleModes::Sync) return;
  battleSession = &session;
  session.BattleLogic()->Events.OnDisconnected.Add<&SyncPvpController::OnDisconnected>(this);
  session.BattleLogic()->Events.OnCanceled.Add<&SyncPvpController::OnCanceled>(this);
  updateSubscription = Game().Session->PvpServerConnection.SetHandler(BattleUpdated, [this](const auto& event) {
    hasWinner = !Net::PvpServer::Data::SyncPvpBattle(event).Winner.empty();
  });
}

void SyncPvpController::UnregisterCallbacks() {
  if (!battleSession) return;
  battleSession->BattleLogic()->Events.OnDisconnected.Remove<&SyncPvpController::OnDisconnected>(this);
  battleSession->BattleLogic()->Events.OnCanceled.Remove<&SyncPvpController::OnCanceled>(this);
  Game().Session->PvpServerConnection.RemoveHandler(BattleUpdated, updateSubscription);
}

void SyncPvpController::OnDisconnected() { Leave("STR_CONNECTION_PROBLEM", "STR_PVP_SYNC_DISCONNECTED"); }

// Informs the player that the match was cancelled. If a player leaves, the server cancels the match and counts it as a
// victory for the other player. There is no winner if this happens in the first few seconds, or if the server can't
// determine who won.
void SyncPvpController::OnCanceled(const std::string& msgId) {
  if (msgId == "STR_PVP_SYNC_CANCEL") Leave("", hasWinner ? "STR_PVP_OPPONENT_LEFT" : msgId);
  else Leave("STR_CONNECTION_PROBLEM", msgId);
}

void SyncPvpController::Leave(const std::string& titleId, const std::string& textId) {
  if (std::exchange(isLeaving, true)) return;  // This is called again when the connection of a cancelled match closes.
  battleSession->Pause(/*logicOnly*/ false);
  Game().Session->PvpServerConnection.Disconnect();  // Otherwise, the opponent would continue alone.
  // Close the pause menu, because there is no match left to quit. It may have opened while the player was away.
  Game().WindowManager->CloseWindow(PauseMenu, /*immediately*/ true);
  auto quitBattle = [session = battleSession] {
    Game().Session->PvpServerConnection.ClearAllHandlers();
    session->Quit();
    SceneUtils::LoadSceneWithSplash("QxArena", /*skipFade*/ true);
  };
  MessageParams params{.Title = titleId.empty() ? "" : Lib::Ui::Translate(titleId),
                       .Message = Lib::Ui::Translate(textId),
                       .OnConfirmClick = quitBattle,
                       .CloseImmediately = true,
                       .NeedsAnswer = true};
  Game().WindowManager->OpenWindow(KvUiConfig::Window::MessageWindow, params, {.ToFrontLayer = true});
}

}  // namespace App::Ui
