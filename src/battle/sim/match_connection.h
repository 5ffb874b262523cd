#pragma once

#include "base/event.h"
#include "base/json.h"

namespace App::Battle {

// The connection to the battle server in a real-time match.
class IMatchConnection {
public:
  enum class Actions { Taunt, Finish, UseCard, SendRecord };
  enum class Events { Disconnected, Cancelled, Taunt, UsedCard };

  virtual void Perform(Actions action, Json payload) = 0;
  Event<Events, JsonView> OnEvent;  // Raised on the battle's thread.

protected:
  ~IMatchConnection() = default;
};

}  // namespace App::Battle
