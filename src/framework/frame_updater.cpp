#include "framework/frame_updater.h"

#include "framework/invoke.h"

Subscription FrameUpdater::Schedule(Action action, bool repeat, bool endFrame) {
  if (repeat && endFrame) throw Error("an action can't be scheduled with both repeat and endFrame");
  if (repeat) return frameActions.Add(std::move(action));
  if (endFrame) Kelvar::InvokeOnEndOfFrame(this, std::move(action));
  return Subscription::None;  // An action that runs only once can't be stopped.
}

void FrameUpdater::Schedule(Action action, float delay) { Kelvar::InvokeAfterTime(this, std::move(action), delay); }
