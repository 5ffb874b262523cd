#pragma once

#include <string>
#include <string_view>

namespace Engine {

// The log file in the player's data folder. Only programs that call Open have one.
class LogFile {
public:
  // From now on, the log is also written to log.txt in `folder`. The previous run's log is kept as log_previous.txt. If
  // the file can't be created, logs a warning.
  static void Open(const std::string& folder);
  // Called by Engine::Log for each message. No-op if there is no log file, or if the file or the disk is full.
  static void Write(std::string_view message);

  static int Descriptor() { return descriptor; }  // -1 if there is no file.

private:
  static inline int descriptor = -1;
};

}  // namespace Engine
