#pragma once

#include "ui/event.h"
#include "ui_common/badges.h"

namespace App::Ui {

// On the lobby's button to the shop: how many free things wait there. Beginners aren't bothered.
class ShopNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
