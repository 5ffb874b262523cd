#pragma once

#include "engine/core/component_class.h"
#include "startup/root.h"

namespace App::Vis {

// Decoration that a weak device does without.
class PerformanceCondition final : public Engine::Component {
public:
  DeviceInfo::PerformanceClass LowerPerfClass = DeviceInfo::PerformanceClass::Low;  // The weakest that bears it.
  FIELDS(LowerPerfClass)
  void Started() override { Owner()->SetActive(Root::Instance()->Device.IsDeviceBetterThan(LowerPerfClass)); }
};

}  // namespace App::Vis
