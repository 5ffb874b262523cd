#pragma once

#include "ui/event.h"
#include "ui_common/badges.h"

namespace App::Ui {

// The number on the lobby's arena button: how many chests can be opened there. Hidden until the player has won a battle
// against another player.
class QxArenaNotifController final : public NotificationIconBase {
public:
  void Started() override;
  void Refresh();

private:
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
