#pragma once

#include <string>

#include "base/fields.h"

namespace App {

// The performance of the device and the resolution of its screen.
class DeviceInfo {
public:
  enum class PerformanceClass { Low, Mid, Hi };

  PerformanceClass Class = PerformanceClass::Low;  // Always Low, because the performance isn't measured.
  bool IsDeviceBetterThan(PerformanceClass other) const { return Class >= other; }  // Also true for the same class.

  std::string Name() const;  // The name of the model.
  float DPI() const;         // 400 if the system doesn't report it.
};
ENUM_NAMES(DeviceInfo::PerformanceClass, Low, Mid, Hi)

}  // namespace App
