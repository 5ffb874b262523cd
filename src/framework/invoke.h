#pragma once

#include <functional>

#include "engine/core/coroutine.h"

namespace Kelvar {

// Calls something later, as a routine of a component: it is dropped when the component's object is deactivated or
// destroyed. A missing action is an error.
Engine::CoroutineHandle InvokeAfterTime(Ref<Engine::Component> owner, std::function<void()> action, float seconds);
// 0: at once.
Engine::CoroutineHandle InvokeInFrames(Ref<Engine::Component> owner, std::function<void()> action, int frames);
Engine::CoroutineHandle InvokeNextFrame(Ref<Engine::Component> owner, std::function<void()> action);
Engine::CoroutineHandle InvokeOnEndOfFrame(Ref<Engine::Component> owner,
                                           std::function<void()> action);  // After drawing.
Engine::CoroutineHandle InvokeWhen(Ref<Engine::Component> owner, std::function<bool()> condition,
                                   std::function<void()> action);

// The same as routines, for those who run them.
Engine::Coroutine ExecuteAfterTime(std::function<void()> action, float seconds);
Engine::Coroutine ExecuteAfterFrames(std::function<void()> action, int frames);
Engine::Coroutine ExecuteOnEndOfFrame(std::function<void()> action);
Engine::Coroutine ExecuteOnPredicate(std::function<bool()> condition, std::function<void()> action);

}  // namespace Kelvar
