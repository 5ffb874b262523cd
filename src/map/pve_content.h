#pragma once

#include "ui/main_frame.h"

namespace App::Ui {

// The buttons beside the map that open the news and the live events, in that order. Each button disappears when its
// content expires.
class MapNotifController final : public Lib::Ui::Controller {
public:
  RequiredRef<Engine::Object> PnlNotif;
  FIELDS(PnlNotif)

  using Controller::Init;
  void Init() override;
  void Refresh();

  void Destroyed() override;
};

// The lobby's "Battle" section. The world map is visible behind it.
class PveContentController : public Lib::Ui::MainFrameMiddleController {
public:
  Ref<MapNotifController> Notifications;
  RequiredRef<Lib::Ui::Comp::CButton> BtnNewQuests;
  RequiredRef<Engine::Object> PnlNewQuests;  // Visible if the player has unlocked quests.
  FIELDS(Notifications, BtnNewQuests, PnlNewQuests)

  void Created() override;
  void Load() override;
  void Refresh() override;
  void Close() override;
  bool CanShowMessages() const override { return true; }

protected:
  void ShowNewQuests();
};

}  // namespace App::Ui
