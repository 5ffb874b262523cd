#pragma once

#include "ui/button.h"
#include "ui_common/badges.h"

namespace App::Ui {

// The bell on the lobby's first page, which rings while there is news. It leads to "EventInfoWindow".
class GameEventsLandingBtn final : public Engine::Component {
public:
  RequiredRef<Lib::Ui::Comp::CButton> Bell;
  FIELDS(Bell)
  void Started() override;

private:
  void Refresh();
};

// How much of it is new.
class GameEventsNotifController final : public NotificationIconBase {
public:
  void Started() override;

private:
  void Refresh();
};

}  // namespace App::Ui
