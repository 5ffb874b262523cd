#pragma once

#include "engine/core/component.h"

namespace Lib::Ui {

// Scales its object down if it is too large for its parent, or if the items of its Row are too wide for the object.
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
