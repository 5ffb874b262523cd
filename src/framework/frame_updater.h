#pragma once

#include <functional>

#include "base/event.h"
#include "engine/core/object.h"

// Runs actions every frame or after a delay, for code that has no scene object of its own. Attached to the
// "EndFrameScheduler" object.
class FrameUpdater : public Engine::Component {
public:
  using Action = std::function<void()>;

  // Runs the action every frame (`repeat`) or once at the end of this frame (`endFrame`). Throws an Error if both are
  // true, and does nothing if both are false.
  Subscription Schedule(Action action, bool repeat, bool endFrame);
  void Schedule(Action action, float delay);  // Runs the action once, after `delay` seconds of game time.
  void Stop(Subscription action) { frameActions.Remove(action); }

  void Frame() override { frameActions(); }

private:
  Event<> frameActions;
};
