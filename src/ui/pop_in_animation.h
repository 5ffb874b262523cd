#pragma once

#include "engine/core/component_class.h"

namespace Lib::Ui {

// Scales its object up to full size whenever the object is shown, or scales up the object's children one by one.
class PopInAnimation final : public Engine::Component {
public:
  float Delay = 0;  // Seconds until the first object appears.
  // If positive, animates the children instead of the object, starting them this many seconds apart.
  float Stagger = 0;
  FIELDS(Delay, Stagger)

  void Enabled() override;
};

}  // namespace Lib::Ui
