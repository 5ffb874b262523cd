#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/fields.h"

namespace App {

// The device's performance and screen resolution.
class DeviceInfo {
public:
  enum class PerformanceClass { Low, Mid, Hi };  // From the slowest devices to the fastest.

  // Assigns these models to the class. Each model belongs to at most one class.
  void SetDeviceClass(PerformanceClass perfClass, const std::vector<std::string>& devices);
  void RemoveDevicesFromClasses(const std::vector<std::string>& devices);
  const std::map<std::string, PerformanceClass>& ClassesByModel() const { return classesByModel; }
  PerformanceClass DefaultClass = PerformanceClass::Hi;  // For models that don't belong to any class.

  // Returns Low for every model. The classes above have no effect yet.
  PerformanceClass GetClass(const std::string& deviceName) const;
  void DetectClass() { deviceClass = GetClass(Name()); }
  PerformanceClass Class() const { return deviceClass; }  // This device's class.
  // Also true if the device's class is `other`.
  bool IsDeviceBetterThan(PerformanceClass other) const { return deviceClass >= other; }

  std::string Name() const;  // The model name.
  float DPI() const;         // 400 if the system doesn't report it.

private:
  std::map<std::string, PerformanceClass> classesByModel;
  PerformanceClass deviceClass = PerformanceClass::Low;
};
ENUM_NAMES(DeviceInfo::PerformanceClass, Low, Mid, Hi)

namespace KvDeviceInfoInit {

void Init(DeviceInfo& device);  // Assigns the known models to classes, and detects this device's class.

}  // namespace KvDeviceInfoInit

}  // namespace App
