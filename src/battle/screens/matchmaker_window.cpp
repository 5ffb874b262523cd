/*
 * Waits for a real-time opponent over the connection to the PvP server. Init connects, OnConnected
 * starts listening for battle updates, and OnBattleUpdated either closes the window or passes the
 * match on to the versus window. The connection belongs to the session and not to this window, so
 * handlers are removed before a match is given up or handed over.
 */
#include "battle/screens/matchmaker_window.h"

#include "battle/screens/versus_launcher.h"
#include "data/user.h"
#include "net/battle_actions.h"
#include "net/session.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"
#include "ui_common/input_lock.h"
#include "ui_common/ui_message_box.h"

namespace App::Ui {

using Lib::Ui::Translate;

static Net::PvpServerConnection& Connection() { return Game().Session->PvpServerConnection; }

void SyncPvpMatchmakerController::Init(const std::any& param) {
  const std::string& url = std::any_cast<const SyncPvpMatchmakerParams&>(param).BattleUrl;
  if (url.empty()) return Close();
  LblStatus->SetText(Translate("STR_CONNECTING"));
  // Stays disabled until OnConnected, which also attaches the click handler.
  BtnCancel->SetInteractable(false);
  // If there is still an earlier connection, Connect closes it. OnDisconnected has to ignore that.
  hasOldConnection = Connection().IsConnected();
  Connection().Connect(url, IfAlive(this, [this] { OnConnected(); }));
  ListenForDisconnect();
}

void SyncPvpMatchmakerController::ListenForDisconnect() {
  Connection().SetHandler(Event::EventType::Disconnected, IfAlive(this, [this] { OnDisconnected(); }));
}

void SyncPvpMatchmakerController::OnConnected() {
  AnalyticsManager::Instance().Track(AnalyticsEvent::sync_pvp_connect);
  LblStatus->SetText(Translate("STR_WAITING_FOR_OPPONENT"));
  BtnCancel->SetInteractable(true);
  // Without this, connecting again would attach OnCancel twice, and one click would send two
  // requests.
  BtnCancel->Clicked.Clear();
  BtnCancel->Clicked.Add<&SyncPvpMatchmakerController::OnCancel>(this);
  Connection().ClearHandler(Event::EventType::BattleUpdated);
  Connection().SetHandler(Event::EventType::BattleUpdated,
                          IfAlive(this, [this](const Event& event) { OnBattleUpdated(event); }));
}

void SyncPvpMatchmakerController::OnBattleUpdated(const Event& event) {
  using Battle = Net::PvpServer::Data::SyncPvpBattle;
  Battle match(event);
  if (match.State == Battle::BattleState::Cancelled) {
    // The handlers go first, so that the Disconnect below isn't reported to the player as a
    // connection problem.
    Connection().ClearAllHandlers();
    Connection().Disconnect();
    return Close();
  }
  // In other states the window keeps waiting, with its handlers in place for the next update.
  if (match.State != Battle::BattleState::Filled) return;
  AnalyticsManager::Instance().Track(AnalyticsEvent::sync_pvp_opponent_found);
  // Unlike after a cancellation, the connection stays open here. Only the handlers of this window
  // are removed.
  Connection().ClearHandler(Event::EventType::BattleUpdated);
  Connection().ClearHandler(Event::EventType::Disconnected);
  bool isPlayer2 = match.Player2 && match.Player2->Key == Player().Profile.Key;
  // The leaderboard may still be open behind this window.
  for (const std::string& window : {Name(), std::string("LeaderboardWindow")})
    Context->WindowManager->CloseWindow(window, /*immediately*/ true);
  VersusWindowLauncher::LaunchForSyncPvP(match, isPlayer2);
}

void SyncPvpMatchmakerController::OnCancel() {
  BtnCancel->SetInteractable(false);
  Connection().ClearAllHandlers();
  // The connection is closed even if the window is gone by the time this callback runs. Only Close
  // needs the window.
  Player().Actions->Battles->CancelSyncPvpMission(WithQuietInputLock([self = Ref(this)] {
    Connection().Disconnect();
    if (self) self->Close();
  }));
}

void SyncPvpMatchmakerController::OnDisconnected() {
  if (hasOldConnection) {  // Only the connection from the earlier match has been closed.
    hasOldConnection = false;
    // Listens again, now for the new connection. With the flag cleared, the next event counts as a
    // real loss.
    return ListenForDisconnect();
  }
  Connection().ClearAllHandlers();
  Close();
  UiMessageBox::OpenMessage(Translate("STR_CONNECTION_PROBLEM"), Translate("STR_PVP_SYNC_DISCONNECTED"), {},
                            /*closeImmediately*/ true);
}

void SyncPvpMatchmakerController::Close() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
