#include "framework/invoke.h"

#include "base/error.h"

namespace Kelvar {

using Engine::Coroutine;
using Engine::CoroutineHandle;

namespace {

void RequireAction(const std::function<void()>& action) {
  if (!action) throw Error("can't schedule an empty action");
}

}  // namespace

CoroutineHandle InvokeAfterTime(Ref<Engine::Component> owner, std::function<void()> action, float delay) {
  RequireAction(action);
  return Engine::Run(owner, ExecuteAfterTime(std::move(action), delay));
}

CoroutineHandle InvokeInFrames(Ref<Engine::Component> owner, std::function<void()> action, int frames) {
  RequireAction(action);
  return Engine::Run(owner, ExecuteAfterFrames(std::move(action), frames));
}

CoroutineHandle InvokeNextFrame(Ref<Engine::Component> owner, std::function<void()> action) {
  return InvokeInFrames(owner, std::move(action), 1);
}

CoroutineHandle InvokeOnEndOfFrame(Ref<Engine::Component> owner, std::function<void()> action) {
  RequireAction(action);
  return Engine::Run(owner, ExecuteOnEndOfFrame(std::move(action)));
}

CoroutineHandle InvokeWhen(Ref<Engine::Component> owner, std::function<bool()> condition,
                           std::function<void()> action) {
  RequireAction(action);
  return Engine::Run(owner, ExecuteOnPredicate(std::move(condition), std::move(action)));
}

Coroutine ExecuteAfterTime(std::function<void()> action, float delay) {
  co_await Engine::Seconds(delay);
  action();
}

Coroutine ExecuteAfterFrames(std::function<void()> action, int frames) {
  for (int i = 0; i < frames; i++) co_await Engine::NextFrame();
  action();
}

Coroutine ExecuteOnEndOfFrame(std::function<void()> action) {
  co_await Engine::EndOfFrame();
  action();
}

Coroutine ExecuteOnPredicate(std::function<bool()> condition, std::function<void()> action) {
  if (!condition()) co_await Engine::Until([&] { return condition(); });
  action();
}

}  // namespace Kelvar
