#pragma once

#include <string>

#include "base/fields.h"

namespace App {

// How much the device can bear, and how fine its screen is.
class DeviceInfo {
public:
  enum class PerformanceClass { Low, Mid, Hi };

  PerformanceClass Class = PerformanceClass::Low;  // Every device counts as weak: costly decorations stay hidden.
  bool IsDeviceBetterThan(PerformanceClass than) const { return Class >= than; }  // Also when it is just that.

  std::string Name() const;  // The model.
  float DPI() const;         // 400 when the system doesn't know.
};
ENUM_NAMES(DeviceInfo::PerformanceClass, Low, Mid, Hi)

}  // namespace App
