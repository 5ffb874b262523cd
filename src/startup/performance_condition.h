#pragma once

#include "engine/core/component_class.h"
#include "startup/root.h"

namespace App::Vis {

// Hides its object on slow devices.
class PerformanceCondition final : public Engine::Component {
public:
  // The slowest class of devices on which the object is shown.
  DeviceInfo::PerformanceClass LowerPerfClass = DeviceInfo::PerformanceClass::Low;
  FIELDS(LowerPerfClass)
  void Started() override { Owner()->SetActive(Root::Instance()->Device.IsDeviceBetterThan(LowerPerfClass)); }
};

}  // namespace App::Vis
