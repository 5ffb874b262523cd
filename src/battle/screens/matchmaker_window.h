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

  Must<Lib::Ui::Comp::CButton> BtnCancel;
  Must<Engine::Label> LblStatus;
  FIELDS_AFTER(WindowController, BtnCancel, LblStatus)

  using WindowController::Init;
  void Init(const std::any& param) override;

private:
  using Event = Net::PvpServer::Api::PvpServerEvent;
  void ListenToEnd();
  void OnConnected();
  void OnBattleUpdated(const Event& event);
  void OnDisconnected();
  void OnCancel();
  void Close();

  bool hasOldLine = false;  // Of an earlier match: it closes first.
};

}  // namespace App::Ui
