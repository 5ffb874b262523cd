#pragma once

#include <functional>

#include "base/event.h"
#include "engine/core/object.h"

// Runs plain actions with the frames, for code that has no scene object of its own. It lives below the root, on the
// object "EndFrameScheduler".
class FrameUpdater : public Engine::Component {
public:
  using Action = std::function<void()>;

  // Every frame, or once at the end of this one. Both together is an error, neither does nothing.
  Subscription Schedule(Action action, bool repeat, bool endFrame);
  void Schedule(Action action, float after);  // Once, after some seconds of game time.
  void Stop(Subscription action) { everyFrame.Remove(action); }

  void Frame() override { everyFrame(); }

private:
  Event<> everyFrame;
};
