#pragma once

#include <functional>

#include "engine/core/routine.h"

namespace Kelvar {

// Calls something later, as a routine of a component: it is dropped when the component's object is deactivated or
// destroyed. A missing action is an error.
Engine::RoutineHandle InvokeAfterTime(Ref<Engine::Component> owner, std::function<void()> action, float seconds);
// 0: at once.
Engine::RoutineHandle InvokeInFrames(Ref<Engine::Component> owner, std::function<void()> action, int frames);
Engine::RoutineHandle InvokeNextFrame(Ref<Engine::Component> owner, std::function<void()> action);
Engine::RoutineHandle InvokeOnEndOfFrame(Ref<Engine::Component> owner, std::function<void()> action);  // After drawing.
Engine::RoutineHandle InvokeWhen(Ref<Engine::Component> owner, std::function<bool()> condition,
                                 std::function<void()> action);

// The same as routines, for those who run them.
Engine::Routine ExecuteAfterTime(std::function<void()> action, float seconds);
Engine::Routine ExecuteAfterFrames(std::function<void()> action, int frames);
Engine::Routine ExecuteOnEndOfFrame(std::function<void()> action);
Engine::Routine ExecuteOnPredicate(std::function<bool()> condition, std::function<void()> action);

}  // namespace Kelvar
