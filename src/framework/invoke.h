#pragma once

#include <functional>

#include "engine/core/coroutine.h"

namespace Kelvar {

// These functions call an action later, in a coroutine that belongs to `owner`. The action isn't called if the owner's
// object is deactivated or destroyed before then. They throw an Error if the action is empty.
Engine::CoroutineHandle InvokeAfterTime(Ref<Engine::Component> owner, std::function<void()> action, float delay);
// If `frames` is 0, calls the action immediately.
Engine::CoroutineHandle InvokeInFrames(Ref<Engine::Component> owner, std::function<void()> action, int frames);
Engine::CoroutineHandle InvokeNextFrame(Ref<Engine::Component> owner, std::function<void()> action);
// Calls the action after the frame has been drawn.
Engine::CoroutineHandle InvokeOnEndOfFrame(Ref<Engine::Component> owner, std::function<void()> action);
// If the condition is already true, calls the action immediately.
Engine::CoroutineHandle InvokeWhen(Ref<Engine::Component> owner, std::function<bool()> condition,
                                   std::function<void()> action);

// Like the functions above, but return a coroutine that the caller has to run.
Engine::Coroutine ExecuteAfterTime(std::function<void()> action, float delay);
Engine::Coroutine ExecuteAfterFrames(std::function<void()> action, int frames);
Engine::Coroutine ExecuteOnEndOfFrame(std::function<void()> action);
Engine::Coroutine ExecuteOnPredicate(std::function<bool()> condition, std::function<void()> action);

}  // namespace Kelvar
