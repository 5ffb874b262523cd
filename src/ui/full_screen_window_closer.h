#pragma once

#include <functional>

#include "framework/behaviour_god.h"
#include "ui/button.h"

namespace Lib::Ui {

// Closes its window when the player taps outside of the child "Panel". The window manager enables this component once
// the window has opened. Screens may disable it while the player has to stay.
class FullScreenWindowCloser final : public Core::BehaviourGod {
public:
  std::function<void()> OnClick;  // Called instead of closing the window.

  void Created() override;
  void Enabled() override;
  void Disabled() override;

private:
  void OnTap();
  Ref<Comp::CButton> button;
};

}  // namespace Lib::Ui
