/*
 * Writes each message as one entry to stderr and the log file on the calling thread, then raises
 * Logged, which is posted when the caller isn't on the main thread.
 */
#include "engine/system/log.h"

#include <cstdio>

#include "engine/system/log_file.h"
#include "engine/system/main_thread.h"

namespace Engine {

void Log(Severity severity, const std::string& text, const std::string& trace) {
  // Indexed by the Severity value, so the order must match the enum.
  static constexpr const char* names[] = {"", "warning: ", "error: ", "exception: "};
  std::string line = names[int(severity)] + text + (trace.empty() ? "" : "\n  in " + trace) + "\n";
  std::fputs(line.c_str(), stderr);
  LogFile::Write(line);
  if (MainThread::IsCurrent()) Logged(text, trace, severity);
  else MainThread::Post([text, trace, severity] { Logged(text, trace, severity); });
}

}  // namespace Engine
