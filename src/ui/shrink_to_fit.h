#pragma once

#include "engine/core/component.h"

namespace Lib::Ui {

// Scales its object down until it fits into its parent. If the object has a Row component, which arranges its children
// side by side, also scales it down if the children are wider than the object.
class ShrinkToFit final : public Engine::Component {
public:
  void LateFrame() override;
};

// Scales its object up until it covers its parent.
class GrowToCover final : public Engine::Component {
public:
  void LateFrame() override;
};

}  // namespace Lib::Ui
