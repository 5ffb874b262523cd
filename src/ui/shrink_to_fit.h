#pragma once

#include "engine/core/component.h"

namespace Lib::Ui {

// Gets smaller, with all that lies on it, where there is less room around it than it was made for.
class ShrinkToFit final : public Engine::Component {
public:
  void LateFrame() override;
};

// A picture that gets larger until it covers all that it lies on.
class GrowToCover final : public Engine::Component {
public:
  void LateFrame() override;
};

}  // namespace Lib::Ui
