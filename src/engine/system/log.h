#pragma once

#include <exception>
#include <string>

#include "base/event.h"

namespace Engine {

enum class Severity { Log, Warning, Error, Exception };

// Every line that the engine and the game's scene code have to say. Listeners hear it inside the call that logs,
// or in the next frame when another thread logs. The trace tells where it came from, as far as that is known.
inline Event<const std::string& /*text*/, const std::string& /*trace*/, Severity> Logged;

void Log(Severity severity, const std::string& text, const std::string& trace = "");

// The barrier around every call into game code: what it throws is logged as "exception", and the frame goes on.
// `where` is a text, or something that tells one when it's needed.
template <class Where, class Call>
bool RunGuarded(const Where& where, const Call& call) {
  try {
    call();
    return true;
  } catch (const std::exception& error) {
    if constexpr (std::is_invocable_v<const Where&>) Log(Severity::Exception, error.what(), where());
    else Log(Severity::Exception, error.what(), where);
    return false;
  }
}

}  // namespace Engine
