#pragma once

#include "ui/event.h"
#include "ui_common/badges.h"

namespace App::Ui {

// On the lobby's button to the cards: how many cards of the saved team can be levelled up. Beginners aren't bothered.
class CardsNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
  void OnEventReceived(const Lib::Ui::Evt::Event& event);
};

}  // namespace App::Ui
