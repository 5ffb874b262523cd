#pragma once

#include "ui/event.h"
#include "ui_common/badges.h"

namespace App::Ui {

// The badge on the lobby's cards button. Shows how many cards in the saved team can be upgraded. Hidden for beginners.
class CardsNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
