#pragma once

#include "engine/core/component_class.h"

namespace Lib::Ui {

// Scales its object, or the object's children one after the other, up to full size whenever the object is shown.
class PopInAnimation final : public Engine::Component {
public:
  float Delay = 0;  // Seconds until the first object appears.
  // If positive, animates the children instead of the object, starting them this many seconds apart.
  float Stagger = 0;
  FIELDS(Delay, Stagger)

  void Enabled() override;
};

}  // namespace Lib::Ui
