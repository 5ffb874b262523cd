#include "base/logging.h"

#include <iostream>
#include <map>

namespace Dbg {

void BaseLog::Assert(bool condition, std::string_view message) const {
  if (Enabled && verbosity != Verbosity::Silent && !condition)
    std::cout << "ASSERTION FAILED!: " << message << std::endl;
}

void BaseLog::Info(std::string_view message) const {
  if (Enabled && verbosity == Verbosity::Everything) std::cout << message << std::endl;
}

void BaseLog::Error(std::string_view message) const {
  if (Logging::ReportError) Logging::ReportError(message);
  else Info(message);
}

BaseLog& Logging::Get(std::string_view module) {
  using enum BaseLog::Verbosity;
  static std::map<std::string, BaseLog, std::less<>> logs = {
      {"default", BaseLog(FailedAssertions)},
      {"console", BaseLog(FailedAssertions)},
      {"resourceManager", BaseLog(FailedAssertions)},
      {"assetBundleManager", BaseLog(FailedAssertions)},
      {"ai", BaseLog(FailedAssertions)},
      {"net", BaseLog(Silent)},
      {"skills", BaseLog(Silent)},
      {"ui", BaseLog(Silent)},
  };
  auto found = logs.find(module);
  return found == logs.end() ? logs.find("default")->second : found->second;
}

}  // namespace Dbg
