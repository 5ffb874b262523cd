#pragma once

#include "engine/core/component.h"

namespace Lib::Ui {

// Scales its object down, including its children, if it doesn't fit into its parent or its row doesn't fit into it.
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
