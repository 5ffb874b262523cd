#pragma once

#include "ui/event.h"
#include "ui_common/badges.h"

namespace App::Ui {

// The badge on the lobby's arena button. Shows how many chests can be opened in the arena. Hidden until the player's
// first PvP victory.
class QxArenaNotifController final : public NotificationIconBase {
public:
  void Started() override;
  void Refresh();

private:
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
