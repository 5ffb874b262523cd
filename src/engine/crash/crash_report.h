#pragma once

#include <string>

namespace Engine {

struct CrashReportSettings {
  std::string Program;  // Identifies the build: the program's name, version and commit.
  int LogFile = -1;     // The report is written to this file descriptor as well as to stderr. -1 for none.
  // Whether to include the message of an uncaught exception. Servers leave it out, because it can contain a key or a
  // private message.
  bool HasExceptionMessage = false;
};

// Installs handlers that report a crash with its signal, the build and the call stack. The process is still terminated
// by the same signal, so that its parent process and core dumps show the crash. Call this on the main thread: a stack
// overflow on any other thread ends the process without a report.
void ReportCrashes(const CrashReportSettings& settings);

}  // namespace Engine
