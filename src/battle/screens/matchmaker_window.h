#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "net/pvp_messages.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "SyncPvpMatchmakerWindow": shown while the player waits for a real-time match. When an opponent is found, opens the
// versus window.
class SyncPvpMatchmakerController final : public Lib::Ui::WindowController {
public:
  struct SyncPvpMatchmakerParams {
    std::string BattleUrl;  // The address of the battle server. If empty, the window closes immediately.
  };

  RequiredRef<Lib::Ui::Comp::CButton> BtnCancel;
  RequiredRef<Engine::Label> LblStatus;
  FIELDS_WITH_BASE(WindowController, BtnCancel, LblStatus)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  using Event = Net::PvpServer::Api::PvpServerEvent;
  void ListenForDisconnect();
  void OnConnected();
  void OnBattleUpdated(const Event& event);
  void OnDisconnected();
  void OnCancel();
  void Close();

  bool hasOldConnection = false;  // A connection from an earlier match is being closed. Ignore its Disconnected event.
};

}  // namespace App::Ui
