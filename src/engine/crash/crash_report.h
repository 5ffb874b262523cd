#pragma once

#include <string>

namespace Engine {

struct CrashReportSettings {
  std::string Program;  // Identifies the build: the program's name, its version and its commit.
  int LogFile = -1;     // A file descriptor. If it isn't negative, the report is written there as well as to stderr.
  // Includes the message of an uncaught exception. It can contain a key or a private message, so servers leave it out.
  bool HasExceptionMessage = false;
};

// Makes crashes print the signal, the build and the call stack. The process is still terminated by the same signal, so
// that its parent process and core dumps show the crash. Call this on the main thread. Stack overflows in other threads
// end the process without a report.
void ReportCrashes(const CrashReportSettings& settings);

}  // namespace Engine
