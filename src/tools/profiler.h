#pragma once

#include <cstdint>
#include <string>

namespace Lib {

// Times named pieces of code:
//
//   KvProfiler::StartMeasure("load map");
//   ...
//   KvProfiler::StopMeasure("load map");
//   KvProfiler::SaveLog();
class KvProfiler {
public:
  static void StartMeasure(const std::string& name);  // Anew, when it runs already.
  // One that isn't removed keeps its time, and can be logged again. A name that was never started changes nothing.
  static void StopMeasure(const std::string& name, bool remove = true, bool saveToLog = true);
  static void ClearLog();
  static std::string WriteLog();  // The latest milliseconds of each name, as JSON.
  static void SaveLog();          // Into "KvProfilerOutput.log" where the program runs.

  struct Log {
    std::string Date;
    std::string Device;
    std::string Version;
    std::string ToString() const { return Date + " " + Device + " " + Version; }
  };
  static Log GetLogHeader();
  static void SetMail(const std::string& userName, const std::string& password, const std::string& smtp,
                      const std::string& host, int port);
  static void SendLog(const std::string& email);  // Nothing without SetMail.

  // The engine's own one writes a line for each frame: its number, how long it took and how much was drawn.
  static void EngineProfilerSetLogFile(const std::string& fileName);
  static void EngineProfilerEnabled(bool enabled);
};

}  // namespace Lib
