#pragma once

#include <optional>
#include <vector>

#include "ui/button.h"

namespace App::Ui {

// Takes all buttons of the screen away from the player for a moment, but for that of a message, and gives back what
// could be pressed: lessons and purchases leave only one thing to do.
class EnableAllButtons {
public:
  explicit EnableAllButtons(bool enabled) : enabled(enabled) {}
  void SetEnabled(bool state) { enabled = state; }  // For the next Perform.
  void Perform();

private:
  bool enabled;
  std::optional<std::vector<Ref<Lib::Ui::Comp::CButton>>> locked;  // None before the first lock: then all open.
};

}  // namespace App::Ui
