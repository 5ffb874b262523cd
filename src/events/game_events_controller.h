#pragma once

#include "base/ref.h"

namespace App {

// News about live events. There are no event screens yet, so there is nothing to show.
class GameEventsController : public Tracked {
public:
  bool ShowEventOnStartup() const { return false; }  // The lobby opens with "EventInfoWindow".
};

}  // namespace App
