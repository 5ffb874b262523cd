#pragma once

#include <optional>
#include <vector>

#include "ui/button.h"

namespace App::Ui {

// Disables all buttons on the screen except the "OK" button of a message, and later re-enables only the buttons that it
// has disabled. Used by tutorials to leave the player only one option.
class EnableAllButtons {
public:
  explicit EnableAllButtons(bool enabled) : enabled(enabled) {}
  void SetEnabled(bool state) { enabled = state; }  // Takes effect on the next call to Perform.
  void Perform();

private:
  bool enabled;
  // The buttons that Perform has disabled and will re-enable. If it hasn't disabled any yet, this is unset, and Perform
  // enables every button on the screen.
  std::optional<std::vector<Ref<Lib::Ui::Comp::CButton>>> disabledButtons;
};

}  // namespace App::Ui
