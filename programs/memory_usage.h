#pragma once

#include <fstream>
#include <string>

// Returns the memory usage of this process in MB: "VmRSS" is the current value, "VmHWM" the highest so far.
inline double MemoryUsage(const std::string& which) {
  std::ifstream status("/proc/self/status");
  for (std::string line; std::getline(status, line);) {
    if (line.starts_with(which + ":")) return std::stod(line.substr(which.size() + 1)) / 1024;
  }
  return 0;
}
