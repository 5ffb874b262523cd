#pragma once

#include "ui/button.h"
#include "ui_common/badges.h"

namespace App::Ui {

// The bell on the lobby's home page, which opens "EventInfoWindow". Visible only while there is news.
class GameEventsLandingBtn final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> Bell;
  FIELDS(Bell)
  void Started() override;

private:
  void Refresh();
};

// Shows the number of unread news items.
class GameEventsNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
};

}  // namespace App::Ui
