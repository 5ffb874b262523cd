#pragma once

#include <string>
#include <string_view>

namespace Dbg {

// The log for one of the game's modules, such as "net". Most messages are only printed if Logging::SetVerbose has been
// called for the module.
class BaseLog {
public:
  enum class Verbosity { Silent, FailedAssertions, Everything };

  explicit BaseLog(Verbosity verbosity) : verbosity(verbosity) {}

  bool Enabled = true;

  void Assert(bool condition, std::string_view message) const;
  void Info(std::string_view message) const;
  void Warning(std::string_view message) const { Info(message); }
  void Error(std::string_view message) const;  // Logs the message even if the module's other messages are switched off.

private:
  friend class Logging;
  Verbosity verbosity;
};

// The logs of all modules.
class Logging {
public:
  static BaseLog& Get(std::string_view module);  // Returns the "default" log for an unknown module.

  // Receives errors from all modules. The game writes them to the engine's log. If null, an error is treated like any
  // other message from its module.
  static inline void (*ReportError)(std::string_view message) = nullptr;

  // Enables all messages from a module. Used by command-line tools.
  static void SetVerbose(std::string_view module) { Get(module).verbosity = BaseLog::Verbosity::Everything; }
};

}  // namespace Dbg
