#pragma once

#include <cstdint>
#include <string>

namespace Lib {

// Measures how long named pieces of code take:
//
//   KvProfiler::StartMeasure("load map");
//   ...
//   KvProfiler::StopMeasure("load map");
//   KvProfiler::SaveLog();
class KvProfiler {
public:
  static void StartMeasure(const std::string& name);  // Starts a measurement, or restarts it if it is already running.
  // Stops a measurement. If `remove` is false, the measured time is kept and can be logged again. Does nothing if the
  // name is unknown.
  static void StopMeasure(const std::string& name, bool remove = true, bool saveToLog = true);
  static void ClearLog();
  static std::string WriteLog();  // Returns the last measurement for each name in milliseconds, as JSON.
  static void SaveLog();          // Writes "KvProfilerOutput.log" to the current directory.

  struct Log {
    std::string Date;
    std::string Device;
    std::string Version;
    std::string ToString() const { return Date + " " + Device + " " + Version; }
  };
  static Log GetLogHeader();
  static void SetMail(const std::string& userName, const std::string& password, const std::string& smtp,
                      const std::string& host, int port);
  static void SendLog(const std::string& email);  // Sends the log by email. Does nothing if SetMail hasn't been called.

  // The engine profiler logs one line per frame: the frame's number, its duration and the number of renderers drawn.
  static void EngineProfilerSetLogFile(const std::string& fileName);
  static void EngineProfilerEnabled(bool enabled);
};

}  // namespace Lib
