/*
 * Keeps a badge's count current: it is computed at the start, then again whenever the lobby scene
 * loads or an arena chest is opened.
 */
#include "arena/arena_notif_controller.h"

#include "data/user.h"
#include "progress/arena_utils.h"
#include "ui/game.h"
#include "ui/kv_ui_config.h"

namespace App::Ui {

using Lib::Ui::Evt::Event;
using Lib::Ui::Evt::Types;

void QxArenaNotifController::Started() {
  // Without a user there is no profile for Refresh to read, so no events are registered either.
  if (!Game().User) return Show(0);
  Event::Register<&QxArenaNotifController::OnEventReceived>(this);
  Refresh();
}

void QxArenaNotifController::Refresh() {
  const Usr::User& player = Player();
  Show(player.Profile.Progress.PvpBattlesWon < 1 ? 0 : QxArenaUtils::ArenaChestReadyCount());
}

void QxArenaNotifController::OnEventReceived(const Event& event) {
  bool isLobbyLoaded = event.Type == Types::SceneLoaded && event.Param == KvUiConfig::Scene::Map;
  if (isLobbyLoaded || event.Type == Types::ArenaChestOpened) Refresh();
}

}  // namespace App::Ui
