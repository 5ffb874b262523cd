#include "framework/invoke.h"

#include "base/error.h"

namespace Kelvar {

using Engine::Routine;
using Engine::RoutineHandle;

namespace {

void MustBeThere(const std::function<void()>& action) {
  if (!action) throw Error("there is no action to call later");
}

}  // namespace

RoutineHandle InvokeAfterTime(Ref<Engine::Component> owner, std::function<void()> action, float seconds) {
  MustBeThere(action);
  return Engine::Run(owner, ExecuteAfterTime(std::move(action), seconds));
}

RoutineHandle InvokeInFrames(Ref<Engine::Component> owner, std::function<void()> action, int frames) {
  MustBeThere(action);
  return Engine::Run(owner, ExecuteAfterFrames(std::move(action), frames));
}

RoutineHandle InvokeNextFrame(Ref<Engine::Component> owner, std::function<void()> action) {
  return InvokeInFrames(owner, std::move(action), 1);
}

RoutineHandle InvokeOnEndOfFrame(Ref<Engine::Component> owner, std::function<void()> action) {
  MustBeThere(action);
  return Engine::Run(owner, ExecuteOnEndOfFrame(std::move(action)));
}

RoutineHandle InvokeWhen(Ref<Engine::Component> owner, std::function<bool()> condition, std::function<void()> action) {
  MustBeThere(action);
  return Engine::Run(owner, ExecuteOnPredicate(std::move(condition), std::move(action)));
}

Routine ExecuteAfterTime(std::function<void()> action, float seconds) {
  co_await Engine::Seconds(seconds);
  action();
}

Routine ExecuteAfterFrames(std::function<void()> action, int frames) {
  for (int i = 0; i < frames; i++) co_await Engine::NextFrame();
  action();
}

Routine ExecuteOnEndOfFrame(std::function<void()> action) {
  co_await Engine::EndOfFrame();
  action();
}

Routine ExecuteOnPredicate(std::function<bool()> condition, std::function<void()> action) {
  if (!condition()) co_await Engine::Until([&] { return condition(); });
  action();
}

}  // namespace Kelvar
