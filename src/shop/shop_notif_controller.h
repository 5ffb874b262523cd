#pragma once

#include "ui/event.h"
#include "ui_common/badges.h"

namespace App::Ui {

// The badge on the lobby's shop button. Shows how many free items are available. Hidden for beginners.
class ShopNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
