#pragma once

#include "engine/core/component_class.h"

namespace Lib::Ui {

// Lets its object jump into view at its full size whenever it is shown, or its children one after the other.
class PopInAnimation final : public Engine::Component {
public:
  float Delay = 0;    // Seconds until the first one comes.
  float Stagger = 0;  // Above 0 the children come, each so much later than the one before.
  FIELDS(Delay, Stagger)

  void Enabled() override;
};

}  // namespace Lib::Ui
