#pragma once

#include <string>
#include <string_view>

namespace Dbg {

// The messages of one module of the game, for those who look into it.
class BaseLog {
public:
  enum class Verbosity { Silent, FailedAssertions, Everything };

  explicit BaseLog(Verbosity says) : verbosity(says) {}

  bool Enabled = true;

  void Assert(bool condition, std::string_view message) const;
  void Info(std::string_view message) const;
  void Warning(std::string_view message) const { Info(message); }
  void Error(std::string_view message) const;  // Also reported if the module's other messages are switched off.

private:
  friend class Logging;
  Verbosity verbosity;
};

// The logs of all modules.
class Logging {
public:
  static BaseLog& Get(std::string_view module);  // One for each module; "default" for those that have none.

  // Receives the errors of all modules. The game writes them to the engine's log. If null, an error is treated like any
  // other message of its module.
  static inline void (*ReportError)(std::string_view message) = nullptr;

  // Tools and test runs want to hear it all.
  static void SetVerbose(std::string_view module) { Get(module).verbosity = BaseLog::Verbosity::Everything; }
};

}  // namespace Dbg
