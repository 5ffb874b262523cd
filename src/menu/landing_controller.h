#pragma once

#include "inbox/inbox_controller.h"
#include "ui/main_frame.h"

namespace App::Ui {

// The lobby's first section, from which all ways lead on. They aren't built yet; messages come here already.
class LandingController final : public Lib::Ui::MainFrameMiddleController, public MessagePlace {};

}  // namespace App::Ui
