#pragma once

#include "ui/event.h"
#include "ui_common/badges.h"

namespace App::Ui {

// On the lobby's button to the arena: how many chests there can be opened. Who has never won a fight there isn't
// bothered.
class QxArenaNotifController final : public NotificationIconBase {
public:
  void Started() override;
  void Refresh();

private:
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
