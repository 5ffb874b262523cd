#pragma once

#include <string>

#include "engine/canvas/label.h"
#include "net/pvp_messages.h"
#include "ui/button.h"
#include "ui/window.h"

namespace App::Ui {

// "SyncPvpMatchmakerWindow": the player waits for an opponent in real time. When one has come, the versus window goes
// on.
class SyncPvpMatchmakerController final : public Lib::Ui::WindowController {
public:
  struct SyncPvpMatchmakerParams {
    std::string BattleUrl;  // Where the battle server listens. Empty closes the window again.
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

  bool hasOldConnection = false;  // Of an earlier match: it closes first.
};

}  // namespace App::Ui
