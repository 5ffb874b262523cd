#include "battle/screens/matchmaker_window.h"

#include "battle/screens/versus_launcher.h"
#include "data/user.h"
#include "kit/await.h"
#include "kit/ui_message_box.h"
#include "net/battle_actions.h"
#include "net/session.h"
#include "services/analytics_manager.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"
#include "ui/text_ext.h"
#include "ui/ui_manager.h"

namespace App::Ui {

using Lib::Ui::Translate;

static Net::PvpServerConnection& Link() { return Game().Session->PvpServerConnection; }

void SyncPvpMatchmakerController::Init(const std::any& param) {
  const std::string& url = std::any_cast<const SyncPvpMatchmakerParams&>(param).BattleUrl;
  if (url.empty()) return Close();
  LblStatus->SetText(Translate("STR_CONNECTING"));
  BtnCancel->SetInteractable(false);
  hasOldLine = Link().IsConnected();
  Link().Connect(url, IfThere(this, [this] { OnConnected(); }));
  ListenToEnd();
}

void SyncPvpMatchmakerController::ListenToEnd() {
  Link().SetHandler(Event::EventType::Disconnected, IfThere(this, [this] { OnDisconnected(); }));
}

void SyncPvpMatchmakerController::OnConnected() {
  AnalyticsManager::Instance().Track(AnalyticsEvent::sync_pvp_connect);
  LblStatus->SetText(Translate("STR_WAITING_FOR_OPPONENT"));
  BtnCancel->SetInteractable(true);
  BtnCancel->Clicked.Clear();
  BtnCancel->Clicked.Add<&SyncPvpMatchmakerController::OnCancel>(this);
  Link().ClearHandler(Event::EventType::BattleUpdated);
  Link().SetHandler(Event::EventType::BattleUpdated,
                    IfThere(this, [this](const Event& event) { OnBattleUpdated(event); }));
}

void SyncPvpMatchmakerController::OnBattleUpdated(const Event& event) {
  using Battle = Net::PvpServer::Data::SyncPvpBattle;
  Battle match(event);
  if (match.State == Battle::BattleState::Cancelled) {
    Link().ClearAllHandlers();
    Link().Disconnect();
    return Close();
  }
  if (match.State != Battle::BattleState::Filled) return;
  AnalyticsManager::Instance().Track(AnalyticsEvent::sync_pvp_opponent_found);
  Link().ClearHandler(Event::EventType::BattleUpdated);
  Link().ClearHandler(Event::EventType::Disconnected);
  bool isPlayer2 = match.Player2 && match.Player2->Key == Player().Profile.Key;
  for (const std::string& open : {Name(), std::string("LeaderboardWindow")})
    Context->WindowManager->CloseWindow(open, true);
  VersusWindowLauncher::LaunchForSyncPvP(match, isPlayer2);
}

void SyncPvpMatchmakerController::OnCancel() {
  BtnCancel->SetInteractable(false);
  Link().ClearAllHandlers();
  Player().Actions->Battles->CancelSyncPvpMission(AwaitQuietly([self = Ref(this)] {
    Link().Disconnect();
    if (self) self->Close();
  }));
}

void SyncPvpMatchmakerController::OnDisconnected() {
  if (std::exchange(hasOldLine, false)) return ListenToEnd();
  Link().ClearAllHandlers();
  Close();
  UiMessageBox::OpenMessage(Translate("STR_CONNECTION_PROBLEM"), Translate("STR_PVP_SYNC_DISCONNECTED"), {}, true);
}

void SyncPvpMatchmakerController::Close() { Context->WindowManager->CloseWindow(Name()); }

}  // namespace App::Ui
