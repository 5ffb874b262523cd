#pragma once

#include <exception>
#include <string>

#include "base/event.h"

namespace Engine {

enum class Severity { Log, Warning, Error, Exception };

// Raised for every log message: during the call to Log, or in the next frame if Log was called on another thread.
// `trace` describes where the message came from, if that is known.
inline Event<const std::string& /*text*/, const std::string& /*trace*/, Severity> Logged;

void Log(Severity severity, const std::string& text, const std::string& trace = "");

// Runs `call`. If it throws, logs the exception and returns false. Use this for every call into game code. `where`
// describes the call. It is a string, or a function that returns a string and is only called when needed.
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
